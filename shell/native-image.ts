import type { NativeImage, nativeImage as electronNativeImage } from 'electron'
import { readFileSync } from 'node:fs'

/** How the image files that the application ships begin. */
const SIGNATURES = [Buffer.from('\x89PNG\r\n', 'latin1'), Buffer.from([0, 0, 1, 0])]

/** Images are never drawn here; the application only asks whether they could be. */
export const nativeImage: Pick<typeof electronNativeImage, 'createFromPath'> = {
  createFromPath(path) {
    const readable = isImage(path)
    const image: Pick<NativeImage, 'isEmpty' | 'setTemplateImage'> = {
      isEmpty: () => !readable,
      setTemplateImage: () => {},
    }
    return image as NativeImage
  },
}

function isImage(path: string): boolean {
  try {
    const bytes = readFileSync(path)
    return SIGNATURES.some(signature => bytes.subarray(0, signature.length).equals(signature))
  } catch {
    return false
  }
}
