import { randomUUID } from 'node:crypto'
import { copyFile, mkdir } from 'node:fs/promises'
import { basename, extname, join } from 'node:path'
import type { StageBufferRequest, StagedFile, ThumbnailRequest, Thumbnails } from '#contract/files'
import { expandPath } from '../core/folders'
import { statFile } from '../core/stat-file'
import { writeWholeFile } from '../core/whole-file'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { generateImagePreview } from './image-preview'
import { getMimeType, mimeToExt } from './media-types'

/** Larger pictures get no preview, since making one takes the whole picture into memory. */
const LARGEST_PICTURE_BYTES = 100_000_000

/** The agent runtime reads attachments from here. */
const outboundDir = () => join(getOpenClawConfigDir(), 'media', 'outbound')

/** Copies chosen files to where the agent runtime reads them. */
export async function stageFiles(paths: string[]): Promise<StagedFile[]> {
  const staged: StagedFile[] = []
  for (const path of paths) {
    await statFile(path)
    const place = await newPlace(extensionOf(path))
    await copyFile(path, place.stagedPath)
    staged.push(await describe(place, basename(path), getMimeType(path)))
  }
  return staged
}

export async function stageBuffer({ base64, fileName, mimeType }: StageBufferRequest): Promise<StagedFile> {
  const place = await newPlace(extensionOf(fileName) || mimeToExt(mimeType))
  await writeWholeFile(place.stagedPath, Buffer.from(base64, 'base64'))
  return describe(place, fileName, mimeType || getMimeType(place.stagedPath))
}

/** Preview and size of each file, for a list of attachments. A file that can't be read has no preview and size 0. */
export async function getThumbnails(files: ThumbnailRequest[]): Promise<Thumbnails> {
  const thumbnails: Thumbnails = {}
  for (const { filePath, mimeType } of files) {
    thumbnails[filePath] = await lookUnasked(filePath, mimeType).catch(() => ({ preview: null, fileSize: 0 }))
  }
  return thumbnails
}

/**
 * Looks at a file that the user hasn't chosen. A stranger's message may name a file on another computer, to which
 * Windows would send the user's login.
 */
async function lookUnasked(path: string, mimeType: string) {
  if (/^[/\\]{2}/.test(path)) throw new Error('The file lies on another computer')
  return look(expandPath(path), mimeType)
}

/**
 * A file's extension, dot included, if it consists of ordinary letters and digits. A stranger may have named the file, and
 * agents write the path of its copy into command lines, where "$(…)" is carried out.
 */
const extensionOf = (fileName: string): string => /^\.[\w+-]{1,20}$/.exec(extname(fileName))?.[0] ?? ''

interface Place {
  id: string
  stagedPath: string
}

async function newPlace(extension: string): Promise<Place> {
  const folder = outboundDir()
  await mkdir(folder, { recursive: true })
  const id = randomUUID()
  return { id, stagedPath: join(folder, id + extension) }
}

const describe = async (place: Place, fileName: string, mimeType: string): Promise<StagedFile> => ({
  ...place,
  fileName,
  mimeType,
  ...(await look(place.stagedPath, mimeType)),
})

async function look(path: string, mimeType: string) {
  const { size: fileSize } = await statFile(path)
  const isPicture = mimeType.startsWith('image/') && fileSize <= LARGEST_PICTURE_BYTES
  return { fileSize, preview: isPicture ? await generateImagePreview(path, mimeType) : null }
}
