import { ArrowUp, AudioLines, Mic, Paperclip, RefreshCw, Upload } from 'lucide-react'
import { useEffect, useRef, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { Chip, Composer, RoundButton } from '../../base/components/Composer'
import { StopIcon } from '../../base/components/icons'
import { useDropZone } from '../../base/components/use-drop-zone'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { questionWaits, selectBusy } from '../workspace-state'
import { FilesPanel } from './FilesPanel'
import { MeetingsPanel } from './MeetingsPanel'
import { useUploads } from './use-uploads'

/** Where the next question is written, with the meetings and files that go with it. `children` float above. */
export function WorkspaceComposer({ children }: { children?: ReactNode }) {
  const { t } = useTranslation()
  const draft = useMeetingWorkspaceStore(state => state.draft)
  const reference = useMeetingWorkspaceStore(state => state.temporaryReference)
  const busy = useMeetingWorkspaceStore(selectBusy)
  const waits = useMeetingWorkspaceStore(questionWaits)
  const panel = useMeetingWorkspaceStore(state => state.referencePanel)
  const { setDraft, setTemporaryReference, setReferencePanel, sendMessage } =
    useMeetingWorkspaceStore.getState()
  const { addFiles, ...uploads } = useUploads()
  const { dropping: isOver, ...dropZone } = useDropZone(addFiles)
  const dropping = isOver && uploads.canAdd
  const canSend = draft.trim() !== '' && !busy && !waits

  const field = useRef<HTMLTextAreaElement>(null)
  /** Closes the panel of meetings or files. The user goes on writing the question. */
  const close = () => {
    setReferencePanel(null)
    field.current?.focus()
  }
  useEffect(() => () => setReferencePanel(null), [setReferencePanel])

  /** A question that can't be sent now stays in the field. */
  const send = () => {
    if (!canSend) return
    setDraft('')
    close()
    void sendMessage(draft)
  }
  const toggle = (mode: 'meetings' | 'files') => {
    setReferencePanel(panel === mode ? null : mode)
    setTemporaryReference({ mode })
  }
  const [meetings, files] = [reference.meetingIds.length, reference.attachmentIds.length]
  return (
    <div className="column composer-place" {...dropZone}>
      {children}
      {panel === 'meetings' && <MeetingsPanel onClose={close} />}
      {panel === 'files' && <FilesPanel {...uploads} onAdd={addFiles} onClose={close} />}
      <Composer
        ref={field}
        rows={2}
        placeholder={t('meetingWorkspace.composer.placeholder')}
        aria-label={t('meetingWorkspace.composer.placeholder')}
        value={draft}
        dropping={dropping}
        onChange={event => setDraft(event.target.value)}
        onSend={send}
        above={
          dropping && (
            <div className="drop-here">
              <Upload className="icon" />
              {t('meetingWorkspace.composer.dropFilesHere')}
            </div>
          )
        }
        tools={
          <>
            <Chip
              icon={AudioLines}
              active={panel === 'meetings' || meetings > 0}
              aria-expanded={panel === 'meetings'}
              onClick={() => toggle('meetings')}
            >
              {meetings > 0
                ? t('meetingWorkspace.composer.meetingReferences', { count: meetings })
                : t('meetingWorkspace.composer.meetings')}
            </Chip>
            <Chip
              icon={Paperclip}
              active={panel === 'files' || files > 0}
              aria-expanded={panel === 'files'}
              onClick={() => toggle('files')}
            >
              {files > 0
                ? t('meetingWorkspace.composer.fileReferences', { count: files })
                : t('meetingWorkspace.composer.files')}
            </Chip>
          </>
        }
        action={<Action canSend={canSend} onSend={send} />}
      />
      <p className="composer-note">{t('meetingWorkspace.composer.permissionNotice')}</p>
    </div>
  )
}

/** The round button: it connects again, stops, sends or listens, whichever can be done now. */
function Action({ canSend, onSend }: { canSend: boolean; onSend: () => void }) {
  const { t } = useTranslation()
  const isRunning = useMeetingWorkspaceStore(state => state.activeTaskRunId !== null)
  const isSubmitting = useMeetingWorkspaceStore(state => state.composerSubmitting)
  const isInterrupted = useMeetingWorkspaceStore(state => state.streamStatus === 'interrupted')
  const { resumeActiveTask, stopGeneration } = useMeetingWorkspaceStore.getState()
  if (isRunning && isInterrupted)
    return (
      <RoundButton
        icon={RefreshCw}
        label={t('meetingWorkspace.composer.reconnect')}
        onClick={resumeActiveTask}
      />
    )
  if (isRunning || isSubmitting)
    return (
      <RoundButton
        icon={StopIcon}
        label={t('meetingWorkspace.composer.stopGenerating')}
        onClick={stopGeneration}
      />
    )
  if (canSend)
    return <RoundButton next icon={ArrowUp} label={t('meetingWorkspace.composer.send')} onClick={onSend} />
  return (
    <RoundButton
      icon={Mic}
      label={t('meetingWorkspace.composer.voiceInput')}
      onClick={() => toast.info(t('meetingWorkspace.composer.voicePlaceholder'))}
    />
  )
}
