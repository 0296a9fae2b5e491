import { messageText, type AttachedFile, type ChatMessage } from './chat-message'

interface FileReference {
  filePath: string
  mimeType: string
}

/** The types of files that a talk can show or open, by extension. */
const MIME_TYPES: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  bmp: 'image/bmp',
  avif: 'image/avif',
  svg: 'image/svg+xml',
  pdf: 'application/pdf',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  doc: 'application/msword',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  xls: 'application/vnd.ms-excel',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  ppt: 'application/vnd.ms-powerpoint',
  txt: 'text/plain',
  csv: 'text/csv',
  md: 'text/markdown',
  rtf: 'application/rtf',
  epub: 'application/epub+zip',
  zip: 'application/zip',
  tar: 'application/x-tar',
  gz: 'application/gzip',
  rar: 'application/vnd.rar',
  '7z': 'application/x-7z-compressed',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  aac: 'audio/aac',
  flac: 'audio/flac',
  m4a: 'audio/mp4',
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  avi: 'video/x-msvideo',
  mkv: 'video/x-matroska',
  webm: 'video/webm',
}

/** How the service process names, in a message, each file that was sent with it: the path stands there twice. */
export const MEDIA_REFERENCE = /\[media attached: (.+?) \(([^()]*)\) \| \1\]/g

/** A path in a text ends at these. */
const ENDS = String.raw`\s"'()[\],<>`
const LETTERS = String.raw`[^${ENDS}]{0,1000}?\.(?:${Object.keys(MIME_TYPES).join('|')})`
/**
 * A "/" behind a name is in the middle of a path, which may not be a local one: "采购（旧）/报价单.xlsx". Marks belong to a
 * name only behind a letter: "➡️" ends with one, too.
 */
const NOT_BEHIND_NAME = String.raw`(?<!\p{L}\p{M}{0,9}|[\p{N}\p{Pe}_./:~])`
/** Chinese and Japanese have no blank before a path. Its first folder then tells that it begins there. */
const BEHIND_WORDS = String.raw`(?<=[\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\p{Pe}])(?=~|\/(?:Users|home|tmp)\/)`
const LOCAL_PATHS = [
  new RegExp(String.raw`(?:${NOT_BEHIND_NAME}|${BEHIND_WORDS})~?\/(?!\/)${LETTERS}`, 'giu'),
  new RegExp(String.raw`(?<!\w)[a-z]:\\${LETTERS}`, 'gi'),
]

export const extractMediaRefs = (text: string): FileReference[] =>
  [...text.matchAll(MEDIA_REFERENCE)].map(([, filePath = '', mimeType = '']) => ({ filePath, mimeType }))

/** The files of this computer that a text names. In the name of the user's `home` folder a blank ends no path. */
export function extractFilePaths(text: string, home = ''): FileReference[] {
  const withoutEnds = home.replaceAll(new RegExp(`[${ENDS}]`, 'g'), '\uE000')
  const searched = text.replaceAll(home, () => withoutEnds)
  const paths = LOCAL_PATHS.flatMap(pattern => searched.match(pattern) ?? [])
  return [...new Set(paths)].map(path => {
    const filePath = path.replace(withoutEnds, () => home)
    return { filePath, mimeType: mimeTypeForPath(filePath) }
  })
}

export const mimeTypeForPath = (path: string): string =>
  MIME_TYPES[path.slice(path.lastIndexOf('.') + 1).toLowerCase()] ?? 'application/octet-stream'

/** Whether a file may be opened by a click. A file of unknown type may be a program. */
export const isDocument = (path: string): boolean =>
  mimeTypeForPath(path) !== 'application/octet-stream' || /\.(json|xml)$/i.test(path)

export const fileNameOf = (path: string): string => path.split(/[/\\]/).at(-1) || 'file'

/**
 * Whether a click may lead to a file. A stranger's message may name anything in its place: the system would start the
 * program of an address ("some-app:a.pdf") or the first part of "/a.exe\0.pdf", and Windows would sign in on a network
 * computer, even to show the file in its folder.
 */
export const isOnThisComputer = (path = ''): path is string =>
  /^(?:~[/\\]|[a-z]:[/\\]|\/(?![/\\]))/i.test(path) && !path.includes('\0')

const fileAt = ({ filePath, mimeType }: FileReference): AttachedFile => ({
  fileName: fileNameOf(filePath),
  mimeType,
  fileSize: 0,
  filePath,
})

/** The files that a message names. Those that were sent with it come first. */
function namedFiles(text: string, home?: string): AttachedFile[] {
  const references = extractMediaRefs(text)
  const paths = extractFilePaths(text.replace(MEDIA_REFERENCE, ''), home)
  return withoutRepeats([...references, ...paths].map(fileAt))
}

const withoutRepeats = (files: readonly AttachedFile[]): AttachedFile[] =>
  files.filter(
    ({ filePath }, place) => !filePath || files.findIndex(one => one.filePath === filePath) === place,
  )

/** The pictures inside a message. `path` is the file that they come from, if known. */
export const picturesIn = ({ content }: ChatMessage, path?: string): AttachedFile[] =>
  content.flatMap((block): AttachedFile[] => {
    if (block.type !== 'image') return []
    const { mimeType, data } = block
    const preview = `data:${mimeType};base64,${data}`
    return [{ fileName: path ? fileNameOf(path) : 'image', mimeType, fileSize: 0, preview, filePath: path }]
  })

/** The pictures in a tool's answer, and the files that it names. `path` is the file that the tool was called with. */
export const filesOfResult = (message: ChatMessage, path?: string, home?: string): AttachedFile[] => [
  ...picturesIn(message, path),
  ...namedFiles(messageText(message.content), home),
]

/** The path in a tool call's input. */
export function pathOf(input: unknown): string | undefined {
  const { file_path, filePath, path, file } = (input ?? {}) as Record<string, unknown>
  return [file_path, filePath, path, file].find(value => typeof value === 'string')
}

/**
 * Gives each message of a stored talk its files. An answer also shows what the tools before it have found, and the
 * files that the question names.
 */
export function attachFiles(messages: readonly ChatMessage[], home?: string): ChatMessage[] {
  const paths = new Map<string, string | undefined>()
  let waiting: AttachedFile[] = []
  return messages.map(message => {
    const { role, content, toolResult } = message
    if (role === 'system') return message
    if (role === 'toolResult') {
      waiting.push(...filesOfResult(message, paths.get(toolResult?.id ?? ''), home))
      return message
    }
    for (const block of content) if (block.type === 'toolCall') paths.set(block.id, pathOf(block.input))
    const text = messageText(content)
    if (role === 'user') {
      waiting = extractFilePaths(text.replace(MEDIA_REFERENCE, ''), home).map(fileAt)
      return withFiles(message, extractMediaRefs(text).map(fileAt))
    }
    // A message that only calls a tool shows no files: they wait for the next one with words.
    if (!text.trim()) return message
    const files = withoutRepeats([...waiting, ...namedFiles(text, home)])
    waiting = []
    return withFiles(message, files)
  })
}

const withFiles = (message: ChatMessage, files: AttachedFile[]): ChatMessage =>
  files.length > 0 ? { ...message, _attachedFiles: files } : message
