import { FileText, Presentation } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { awaitsTemplate, selectBusy } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { ErrorCard } from './ErrorCard'
import { OutlineEditor } from './OutlineEditor'
import { PptThemePicker } from './PptThemePicker'
import { ProgressLine, WaitingStep } from './ProgressLine'
import { ResultCard } from './ResultCard'
import { TemplatePickerDialog } from './TemplatePickerDialog'
import { childOf, isStanding, type Thread } from './threads'
import { useIsPending } from './use-is-pending'

/** The sections of a report or a deck, for the user to change and confirm; later with its result. */
export function OutlineCard({ thread, progress }: { thread: Thread; progress?: Thread }) {
  const { t } = useTranslation()
  const { id, role, content, templateName, templateCode, outline = [] } = thread.message
  const kind = role === 'report_outline' ? 'report' : 'ppt'
  const busy = useMeetingWorkspaceStore(selectBusy)
  const isChanging = useMeetingWorkspaceStore(state => awaitsTemplate(state, thread.message))
  const isLocked = busy || isChanging
  const actions = useMeetingWorkspaceStore.getState()
  const [dialog, setDialog] = useState<'templates' | 'themes'>()

  const result = childOf(thread, 'report_result', 'ppt_result')
  const isPending = useIsPending(id)
  const failure = childOf(thread, 'error')
  const error = failure && !isPending && isStanding(thread, failure, result) ? failure : undefined
  const isOpen = !result && !isPending
  const isEditable = isOpen && outline.length > 0
  const close = () => setDialog(undefined)
  return (
    <>
      <section className="decision" data-settled={isEditable ? undefined : true}>
        <h2 className="plan-title">{content}</h2>
        {isChanging ? (
          <WaitingStep>{t('meetingWorkspace.conversation.changingTemplate')}</WaitingStep>
        ) : (
          templateName && (
            <p className="muted">
              {t('meetingWorkspace.conversation.currentTemplate', { name: templateName })}
            </p>
          )
        )}
        <fieldset className="contents" disabled={isChanging}>
          <OutlineEditor
            outline={outline}
            readOnly={!isEditable}
            onChange={changed => actions.updateOutline(id, changed)}
          />
        </fieldset>
        {isOpen && (
          <div className="decision-buttons">
            {kind === 'report' ? (
              <Button disabled={isLocked} onClick={() => actions.confirmReportOutline(id, outline)}>
                {t('meetingWorkspace.conversation.confirmGenerate')}
              </Button>
            ) : (
              <Button disabled={isLocked} onClick={() => setDialog('themes')}>
                {t('meetingWorkspace.themes.choose')}
              </Button>
            )}
            <Button variant="quiet" disabled={busy} busy={isChanging} onClick={() => setDialog('templates')}>
              {t('meetingWorkspace.conversation.changeTemplate')}
            </Button>
            <Button variant="quiet" disabled={busy} onClick={() => actions.cancelTaskCard(id)}>
              {t('meetingWorkspace.actions.cancel')}
            </Button>
          </div>
        )}
      </section>
      {result && <ResultCard thread={result} />}
      {!result && isPending && (
        <Generating kind={kind} progress={childOf(thread, 'task_progress') ?? progress} />
      )}
      {error && <ErrorCard thread={error} />}
      {isEditable && (
        <>
          <TemplatePickerDialog
            open={dialog === 'templates'}
            kind={kind}
            current={templateCode}
            onClose={close}
            onSelect={template => actions.applyTemplate(id, kind, template.templateCode)}
          />
          {kind === 'ppt' && (
            <PptThemePicker
              open={dialog === 'themes'}
              onClose={close}
              onConfirm={theme => actions.confirmPptOutline(id, outline, theme)}
            />
          )}
        </>
      )}
    </>
  )
}

function Generating({ kind, progress }: { kind: 'report' | 'ppt'; progress: Thread | undefined }) {
  const { t } = useTranslation()
  const Sign = kind === 'report' ? FileText : Presentation
  return (
    <section className="result">
      <div className="result-head">
        <h2 className="card-title">
          <Sign className="icon" />
          {t(`meetingWorkspace.conversation.${kind === 'report' ? 'generatingReport' : 'generatingPpt'}`)}
        </h2>
        {progress ? (
          <ProgressLine thread={progress} />
        ) : (
          <WaitingStep>
            {t(`meetingWorkspace.conversation.${kind === 'report' ? 'writing' : 'generatingPages'}`)}
          </WaitingStep>
        )}
      </div>
    </section>
  )
}
