import { FileText, Upload, X } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { ReferencePanel } from './ReferencePanel'
import { ACCEPTED_FILES, tellFailure } from './use-uploads'

export function FilesPanel({
  uploading,
  canAdd,
  onAdd,
  onClose,
}: {
  uploading: boolean
  canAdd: boolean
  onAdd: (files: File[]) => void
  onClose: () => void
}) {
  const { t } = useTranslation()
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <ReferencePanel
      title={t('meetingWorkspace.composer.uploadText')}
      hint={t('meetingWorkspace.composer.fileHint')}
      onClose={onClose}
    >
      <input
        ref={chooser}
        type="file"
        hidden
        multiple
        accept={ACCEPTED_FILES}
        onChange={event => {
          const { files } = event.target
          onAdd([...(files ?? [])])
          event.target.value = '' // so that the same file can be chosen again
        }}
      />
      <button
        type="button"
        className="drop-button"
        disabled={uploading || !canAdd}
        onClick={() => chooser.current?.click()}
      >
        {uploading ? <span className="spinner" /> : <Upload className="icon" />}
        {t(`meetingWorkspace.composer.${uploading ? 'uploading' : 'dropOrChoose'}`)}
      </button>
      <AttachedFiles />
    </ReferencePanel>
  )
}

function AttachedFiles() {
  const { t } = useTranslation()
  const { attachmentIds, fileNames } = useMeetingWorkspaceStore(state => state.temporaryReference)
  const { detachFile } = useMeetingWorkspaceStore.getState()
  const remove = (id: string) => detachFile(id).catch((error: unknown) => tellFailure('deleteFailed', error))
  if (attachmentIds.length === 0) return null
  return (
    <ul className="picker-list">
      {attachmentIds.map((id, at) => {
        const name = fileNames[at] ?? ''
        return (
          <li key={id} className="picker-item">
            <FileText className="icon" />
            <span title={name}>{name}</span>
            <IconButton
              small
              icon={X}
              label={t('meetingWorkspace.composer.removeFile', { name })}
              onClick={() => void remove(id)}
            />
          </li>
        )
      })}
    </ul>
  )
}
