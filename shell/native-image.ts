import type { NativeImage, nativeImage as electronNativeImage, ResizeOptions } from 'electron'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'

// The decoders are loaded with the first picture: loaded at the start, they would delay the window by 20 ms.
const require = createRequire(import.meta.url)
const png = () => (require('pngjs') as typeof import('pngjs')).PNG
const jpeg = () => require('jpeg-js') as typeof import('jpeg-js')

/** Red, green, blue and opacity of each dot, row by row. */
interface Picture {
  width: number
  height: number
  data: Uint8Array
}

/** The picture formats that Electron reads on every system, told apart by a file's first bytes. */
const DECODERS: [signature: Buffer, decode: (file: Buffer) => Picture][] = [
  [Buffer.from('\x89PNG\r\n', 'latin1'), file => png().sync.read(file)],
  [Buffer.from([0xff, 0xd8, 0xff]), file => jpeg().decode(file, { useTArray: true })],
]

export const nativeImage: Pick<typeof electronNativeImage, 'createFromPath'> = {
  createFromPath: path => openImage(readOrNothing(path)),
}

/** Decodes a picture only when it is needed: the application's icons are opened at its start and never drawn here. */
function openImage(file: Buffer): NativeImage {
  const decode = DECODERS.find(([signature]) => file.subarray(0, signature.length).equals(signature))?.[1]
  return imageOf(decode && (() => decode(file)))
}

function imageOf(read: (() => Picture) | undefined): NativeImage {
  const picture = () => read?.() ?? { width: 0, height: 0, data: new Uint8Array() }
  const image: Pick<NativeImage, 'isEmpty' | 'setTemplateImage' | 'getSize' | 'resize' | 'toPNG'> = {
    isEmpty: () => !read,
    setTemplateImage: () => {},
    getSize() {
      const { width, height } = picture()
      return { width, height }
    },
    resize(options) {
      const small = scale(picture(), options)
      return imageOf(() => small)
    },
    toPNG() {
      const { width, height, data } = picture()
      const PNG = png()
      return PNG.sync.write(Object.assign(new PNG({ width, height }), { data: Buffer.from(data) }))
    },
  }
  return image as NativeImage
}

/** Each new dot is the mean of the dots it covers. If only one side is given, the other keeps the proportion. */
function scale(picture: Picture, wanted: ResizeOptions): Picture {
  const proportion = picture.width / picture.height
  const width = wanted.width ?? Math.round((wanted.height ?? picture.height) * proportion)
  const height = wanted.height ?? Math.round(width / proportion)
  const data = new Uint8Array(width * height * 4)
  const covered = (index: number, size: number, original: number) => {
    const from = Math.floor((index * original) / size)
    return [from, Math.max(from + 1, Math.floor(((index + 1) * original) / size))] as const
  }
  for (let y = 0; y < height; y++) {
    const [top, bottom] = covered(y, height, picture.height)
    for (let x = 0; x < width; x++) {
      const [left, right] = covered(x, width, picture.width)
      for (let part = 0; part < 4; part++) {
        let sum = 0
        for (let row = top; row < bottom; row++)
          for (let dot = left; dot < right; dot++)
            sum += picture.data[(row * picture.width + dot) * 4 + part] ?? 0
        data[(y * width + x) * 4 + part] = sum / ((bottom - top) * (right - left))
      }
    }
  }
  return { width, height, data }
}

function readOrNothing(path: string): Buffer {
  try {
    return readFileSync(path)
  } catch {
    return Buffer.alloc(0)
  }
}
