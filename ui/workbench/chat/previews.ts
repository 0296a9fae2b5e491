import { callRoute } from '../../base/host/host-api'
import { fieldsOf, listOf, number, text } from '../../base/read-record'
import type { AttachedFile, ChatMessage } from './chat-message'
import { isOnThisComputer } from './message-files'

const KEY = 'pendrix:image-cache'
const MOST_ENTRIES = 100
/** Leaves room in the page's storage, which also holds the sign-in and the settings. */
const MOST_CHARACTERS = 500_000

/** The files of earlier messages by their paths, with size and preview. */
const imageCache = new Map<string, AttachedFile>(readCache())

function readCache(): [string, AttachedFile][] {
  const readFile = fieldsOf<AttachedFile>({
    fileName: text,
    mimeType: text,
    fileSize: number,
    preview: text,
    filePath: text,
  })
  try {
    const read = listOf((entry): [string, AttachedFile] | undefined => {
      const [path, record] = Array.isArray(entry) ? entry : []
      const { fileName, mimeType, fileSize = 0, preview } = readFile(record) ?? {}
      return typeof path === 'string' && fileName && mimeType
        ? [path, { fileName, mimeType, fileSize, preview, filePath: path }]
        : undefined
    })
    return read(JSON.parse(localStorage.getItem(KEY) ?? '[]')) ?? []
  } catch {
    return [] // a damaged cache: the service process is asked for the files again
  }
}

/** Remembers files. Only the newest are also kept in the page's storage. */
export function rememberFiles(files: readonly AttachedFile[]): void {
  for (const file of files) if (file.filePath) imageCache.set(file.filePath, file)
  const kept: string[] = []
  let room = MOST_CHARACTERS
  for (const entry of [...imageCache].slice(-MOST_ENTRIES).toReversed()) {
    const written = JSON.stringify(entry)
    if (written.length > room) continue
    room -= written.length
    kept.unshift(written)
  }
  try {
    localStorage.setItem(KEY, `[${kept.join()}]`)
  } catch {
    // The storage is full: after the next start the service process is asked for the files again.
  }
}

/** Adds the previews that are known already. Messages to which nothing is added stay the same objects. */
export const withKnownPreviews = (messages: readonly ChatMessage[]): ChatMessage[] =>
  messages.map(message => {
    const files = message._attachedFiles?.map(withKnownPreview)
    return files?.some((file, place) => file !== message._attachedFiles?.[place])
      ? { ...message, _attachedFiles: files }
      : message
  })

export function withKnownPreview(file: AttachedFile): AttachedFile {
  const known = imageCache.get(file.filePath ?? '')
  return known && isIncomplete(file) ? { ...file, ...known } : file
}

const isIncomplete = ({ mimeType, preview, fileSize }: AttachedFile) =>
  mimeType.startsWith('image/') ? !preview : fileSize === 0

/** Loads and remembers the previews and sizes that the messages' files lack. Answers whether any were found. */
export async function loadMissingPreviews(
  messages: readonly Pick<ChatMessage, '_attachedFiles'>[],
): Promise<boolean> {
  const missing = new Map<string, AttachedFile>()
  for (const file of messages.flatMap(({ _attachedFiles = [] }) => _attachedFiles)) {
    const { filePath } = file
    if (isOnThisComputer(filePath) && isIncomplete(file)) missing.set(filePath, file)
  }
  if (missing.size === 0) return false
  const paths = [...missing].map(([filePath, { mimeType }]) => ({ filePath, mimeType }))
  const answer = await callRoute('POST /api/files/thumbnails', { body: { paths } })
  const found = [...missing].flatMap(([path, file]) => {
    const { preview, fileSize } = answer[path] ?? {}
    return fileSize ? [{ ...file, fileSize, preview: preview ?? undefined }] : []
  })
  if (found.length > 0) rememberFiles(found)
  return found.length > 0
}
