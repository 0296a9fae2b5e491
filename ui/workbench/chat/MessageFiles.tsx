/*
 * Draws a message's pictures and files together, pictures first. `picturesIn` and the attached
 * files are joined into one list, and the MIME type decides whether `Picture` or `FileCard` draws
 * an entry. The picture shown large is kept once for the whole message, so no two lightboxes of it
 * are open together, while each file card calls the host by itself.
 */
import { File } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { apiRequest } from '../../base/host/api-request'
import { errorWords } from '../../base/host/error-words'
import { readableSize } from '../../base/readable-size'
import type { AttachedFile, ChatMessage } from './chat-message'
import { FileTypeIcon } from './FileTypeIcon'
import { ImageLightbox } from './ImageLightbox'
import { isDocument, isOnThisComputer, picturesIn } from './message-files'

/**
 * Looks at image blocks as well, since a picture may stand in the content without being an
 * attached file.
 */
export const hasFiles = ({ content, _attachedFiles = [] }: ChatMessage): boolean =>
  _attachedFiles.length > 0 || content.some(({ type }) => type === 'image')

/** The pictures and files of a message. A click shows a picture large and opens a file. */
export function MessageFiles({ message }: { message: ChatMessage }) {
  const [large, setLarge] = useState<AttachedFile>()
  const pictures = picturesIn(message)
  const isPicture = ({ mimeType }: AttachedFile) => mimeType.startsWith('image/')
  // Pictures inside the message are also among its attached files, and must not be shown twice.
  const files = (message._attachedFiles ?? []).filter(file => pictures.length === 0 || !isPicture(file))
  // If `picturesIn` gives one picture and the attached files are `a.png` and `b.pdf`, only `b.pdf`
  // is added to it. If it gives none, both attached files stay.
  const all = [...pictures, ...files]
  if (all.length === 0) return null
  return (
    <div className="attachments">
      {all.map((file, place) =>
        isPicture(file) ? (
          <Picture key={file.filePath ?? place} file={file} onOpen={() => setLarge(file)} />
        ) : (
          <FileCard key={file.filePath ?? place} file={file} />
        ),
      )}
      {large && <ImageLightbox file={large} onClose={() => setLarge(undefined)} />}
    </div>
  )
}

/**
 * Without a preview there is nothing to enlarge, so a sign that can't be clicked stands there,
 * with the file's name as its title.
 */
function Picture({ file: { fileName, preview }, onOpen }: { file: AttachedFile; onOpen: () => void }) {
  if (!preview)
    return (
      <span className="picture picture-unknown" title={fileName}>
        <File className="icon icon-24" />
      </span>
    )
  return (
    <button type="button" className="picture" onClick={onOpen}>
      <img src={preview} alt={fileName} draggable={false} />
    </button>
  )
}

/**
 * A size of 0 means unknown, so the word for a file stands in its place.
 */
function FileCard({ file: { fileName, mimeType, fileSize, filePath } }: { file: AttachedFile }) {
  const { t } = useTranslation('chat')
  const content = (
    <>
      <FileTypeIcon mimeType={mimeType} />
      <b>{fileName}</b>
      <small>{fileSize > 0 ? readableSize(fileSize) : t('file')}</small>
    </>
  )
  // Only a file on this computer can be opened, so the others get no button.
  if (!isOnThisComputer(filePath)) return <span className="file">{content}</span>
  // Strangers write messages, too: a click must not start a program that one of them names.
  const open = async () => {
    if (!isDocument(filePath)) return apiRequest('shell:showItemInFolder', filePath)
    // The answer is empty when the file has opened; otherwise it tells the problem, which is shown
    // as a toast.
    const problem = await apiRequest('shell:openPath', filePath)
    return problem && toast.error(errorWords(problem))
  }
  return (
    <button
      type="button"
      className="file"
      title={`${t('openFile')}\n${fileName}`}
      onClick={() => void open()}
    >
      {content}
    </button>
  )
}
