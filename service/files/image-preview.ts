import { nativeImage } from 'electron'
import { readFile } from 'node:fs/promises'

const MAX_SIDE = 512

/** A small version of a picture as a data URL; null when the file can't be read as a picture. */
export async function generateImagePreview(path: string, mimeType: string): Promise<string | null> {
  try {
    const image = nativeImage.createFromPath(path)
    if (image.isEmpty()) return null
    const { width, height } = image.getSize()
    if (Math.max(width, height) <= MAX_SIDE) return dataUrl(mimeType, await readFile(path))
    const small = image.resize(width >= height ? { width: MAX_SIDE } : { height: MAX_SIDE })
    return dataUrl('image/png', small.toPNG())
  } catch {
    return null
  }
}

const dataUrl = (mimeType: string, bytes: Buffer) => `data:${mimeType};base64,${bytes.toString('base64')}`
