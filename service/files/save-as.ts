import { app, dialog, type FileFilter } from 'electron'
import { copyFile, mkdtemp, readFile, rm } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, extname, join } from 'node:path'
import type { RemoteSaveRequest, SaveImageRequest, SaveObstacle, SaveResult } from '#contract/files'
import { logger } from '../core/logger'
import { statFile } from '../core/stat-file'
import { writeWholeFile } from '../core/whole-file'
import { downloadUrlToFile, RefusedDownloadError } from './resumable-download'

const FILTER_NAMES: Record<string, string> = { wav: 'Audio', docx: 'Word', pdf: 'PDF' }
const ALL_FILES: FileFilter = { name: 'All Files', extensions: ['*'] }
const IMAGE_EXTENSIONS = ['png', 'jpg', 'jpeg', 'webp', 'gif']

const OBSTACLES: Record<string, SaveObstacle> = {
  ENOENT: 'noFolder',
  ENOTDIR: 'noFolder',
  ENOSPC: 'diskFull',
  EDQUOT: 'diskFull',
  EACCES: 'noAccess',
  EPERM: 'noAccess',
  EBUSY: 'noAccess',
  EROFS: 'noAccess',
}

/** Systems allow 255 bytes, but a file's name is a little longer while the file is being written. */
const MAX_NAME_BYTES = 230

const MAX_HEADER_NAME = 128
const MAX_HEADER_VALUE = 8192
const OWN_HEADERS = ['host', 'content-length', 'connection']

/** Saves bytes that a page holds. */
export async function saveToDownloads(request: { fileName: string; data: Uint8Array }): Promise<SaveResult> {
  const fileName = safeFileName(request.fileName)
  const data = request.data as Uint8Array | undefined
  const about = { fileName, incomingBytes: data?.byteLength ?? 0, ctor: data?.constructor.name ?? 'null' }
  logger.info('[meeting-download] file:saveToDownloads 入参', about)
  if (!data?.byteLength) {
    logger.warn('[meeting-download] file:saveToDownloads 空 payload', about)
    return { success: false, error: 'Empty download payload' }
  }
  return saveAs('file:saveToDownloads', fileName, async savedPath => {
    await writeWholeFile(savedPath, data)
    const bytesWritten = data.byteLength
    logger.info('[meeting-download] file:saveToDownloads 已写入', { savedPath, bytesWritten })
    return bytesWritten
  })
}

/** Saves a file of the cloud directly to the disk, without passing it through a page. */
export async function downloadRemoteToSaveAs(request: RemoteSaveRequest): Promise<SaveResult> {
  const text = typeof request.url === 'string' ? request.url.trim() : ''
  if (!text) return { success: false, error: 'Missing url' }
  if (!URL.canParse(text)) return { success: false, error: 'Invalid url' }
  const url = new URL(text)
  if (!['http:', 'https:'].includes(url.protocol)) {
    return { success: false, error: 'Only http/https are allowed' }
  }
  return saveAs('file:downloadRemoteToSaveAs', safeFileName(request.fileName), async destPath => {
    const path = url.pathname
    logger.info('[meeting-download] file:downloadRemoteToSaveAs 开始', { path, dest: destPath })
    const headers = allowedHeaders(request.headers)
    return (await downloadUrlToFile({ url: url.href, destPath, headers })).bytesWritten
  })
}

/** Saves a picture from a chat, given as a file of this machine or as bytes. */
export async function saveImage(request: SaveImageRequest): Promise<SaveResult> {
  const { defaultFileName, mimeType = '', filePath, base64 } = request
  const extension = extname(defaultFileName).slice(1) || mimeType.split('/')[1] || 'png'
  const { canceled, filePath: savedPath } = await dialog.showSaveDialog({
    defaultPath: join(homedir(), 'Downloads', defaultFileName),
    filters: [{ name: 'Images', extensions: [extension, ...IMAGE_EXTENSIONS] }, ALL_FILES],
    properties: ['showOverwriteConfirmation'],
  })
  if (canceled || !savedPath) return { success: false }
  if (!filePath && !base64) return { success: false, error: 'No image data provided' }
  const picture = filePath ? await readPicture(filePath) : Buffer.from(base64 ?? '', 'base64')
  if (!picture) return { success: false, error: 'Source file not found' }
  try {
    await writeWhereAllowed(savedPath, path => writeWholeFile(path, picture))
    return { success: true, savedPath }
  } catch (error) {
    return { success: false, error: String(error) }
  }
}

async function readPicture(path: string): Promise<Buffer | undefined> {
  try {
    await statFile(path)
    return await readFile(path)
  } catch {
    return undefined
  }
}

/** Asks the user where to save a file, and has `write` write it there. */
async function saveAs(
  channel: string,
  fileName: string,
  write: (path: string) => Promise<number>,
): Promise<SaveResult> {
  try {
    const { canceled, filePath: savedPath } = await dialog.showSaveDialog({
      defaultPath: join(app.getPath('downloads'), fileName),
      filters: filtersFor(fileName),
      properties: ['showOverwriteConfirmation'],
    })
    if (canceled || !savedPath) return { success: false, canceled: true }
    return { success: true, savedPath, bytesWritten: await writeWhereAllowed(savedPath, write) }
  } catch (error) {
    logger.warn(`[meeting-download] ${channel} 失败`, { error: String(error) })
    if (error instanceof RefusedDownloadError) {
      return { success: false, error: error.message, code: error.code }
    }
    const obstacle = OBSTACLES[(error as NodeJS.ErrnoException).code ?? '']
    return { success: false, error: String(error), ...(obstacle && { obstacle }) }
  }
}

/**
 * Writes a file that the user has chosen. Where macOS keeps the application out of a folder, it still may write that one
 * file, but none beside it, as whole files need: then the file is written elsewhere and copied.
 */
export async function writeWhereAllowed<T>(
  path: string,
  write: (path: string) => Promise<T>,
  platform = process.platform,
): Promise<T> {
  try {
    return await write(path)
  } catch (error) {
    if (platform !== 'darwin' || (error as NodeJS.ErrnoException).code !== 'EPERM') throw error
  }
  const folder = await mkdtemp(join(app.getPath('temp'), 'kelvane-save-'))
  try {
    const copy = join(folder, basename(path))
    const result = await write(copy)
    await copyFile(copy, path)
    return result
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** Makes a file name that can't lead to another folder and that every system accepts. */
export function safeFileName(name: unknown): string {
  const text = typeof name === 'string' ? name.replace(/[/\\]/g, '_') : ''
  const safe = basename(text)
    .replace(/[<>:"|?*]|\p{Cc}/gu, '_')
    .trim()
  return shortened(safe) || 'download'
}

/** Shortens a name, but keeps its extension. Systems limit the bytes of a name, and no letter may be cut in two. */
function shortened(name: string): string {
  const extension = extname(name)
  let kept = ''
  for (const letter of name.slice(0, name.length - extension.length)) {
    if (Buffer.byteLength(kept + letter + extension) > MAX_NAME_BYTES) break
    kept += letter
  }
  return kept + extension
}

function filtersFor(fileName: string): FileFilter[] {
  const dot = fileName.lastIndexOf('.')
  if (dot > 0 && dot === fileName.length - 1) return [ALL_FILES]
  const extension = extname(fileName).slice(1).toLowerCase() || 'bin'
  return [{ name: FILTER_NAMES[extension] ?? extension.toUpperCase(), extensions: [extension] }, ALL_FILES]
}

function allowedHeaders(headers: unknown): Record<string, string> {
  const given = Object.entries((headers ?? {}) as Record<string, unknown>)
  return Object.fromEntries(
    given.filter(
      (header): header is [string, string] =>
        typeof header[1] === 'string' &&
        header[0].length <= MAX_HEADER_NAME &&
        header[1].length <= MAX_HEADER_VALUE &&
        !OWN_HEADERS.includes(header[0].toLowerCase()),
    ),
  )
}
