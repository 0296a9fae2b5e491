import { X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { classes } from '../../base/components/classes'
import { readableSize } from '../../base/readable-size'
import { detach, useChatDraft } from './chat-draft'
import { FileTypeIcon } from './FileTypeIcon'
import type { StagedAttachment } from './talk-rules'

/** The files of the next message. */
export function AttachmentList() {
  const attachments = useChatDraft().attachments
  if (attachments.length === 0) return null
  return (
    <ul className="attachments">
      {attachments.map(attachment => (
        <AttachmentPreview key={attachment.id} attachment={attachment} />
      ))}
    </ul>
  )
}

function AttachmentPreview({ attachment }: { attachment: StagedAttachment }) {
  const { t } = useTranslation()
  const { id, fileName, mimeType, fileSize, preview, status, error } = attachment
  const size = fileSize > 0 ? readableSize(fileSize) : '...'
  return (
    <li className={classes('attachment', status === 'error' && 'attachment-failed')}>
      {preview ? (
        <span className="picture">
          <img src={preview} alt={fileName} draggable={false} />
        </span>
      ) : (
        <span className="file" title={error ? `${fileName}: ${error}` : fileName}>
          {status === 'staging' ? (
            <output className="spinner" aria-label={t('status.loading')} />
          ) : (
            <FileTypeIcon mimeType={mimeType} />
          )}
          <b>{fileName}</b>
          {status === 'error' ? (
            <small role="alert">
              {t('status.error')}
              <span className="sr-only">: {error}</span>
            </small>
          ) : (
            <small>{size}</small>
          )}
        </span>
      )}
      <button
        type="button"
        aria-label={t('meetingWorkspace.composer.removeFile', { name: fileName })}
        onClick={() => detach(id)}
      >
        <X className="icon" />
      </button>
    </li>
  )
}
