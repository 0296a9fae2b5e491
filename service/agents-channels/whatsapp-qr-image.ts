import { crc32, deflateSync } from 'node:zlib'

/** Which modules of a QR code are dark. */
export interface QrMatrix {
  getModuleCount(): number
  isDark(row: number, column: number): boolean
}

const MODULE_PIXELS = 6
/** Scanners need a light frame around the code. */
const MARGIN_MODULES = 4

const WHITE = 0xff
const BLACK = 0x00
const OPAQUE = 0xff

const PNG_SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])
/** 8 bits for each of red, green, blue and opacity. */
const PNG_FORMAT = [8, 6, 0, 0, 0]

/** The code as a PNG picture, in Base64. */
export function renderQrPngBase64(matrix: QrMatrix): string {
  const modules = matrix.getModuleCount()
  const size = (modules + 2 * MARGIN_MODULES) * MODULE_PIXELS
  const moduleAt = (pixel: number) => Math.floor(pixel / MODULE_PIXELS) - MARGIN_MODULES
  const isInside = (index: number) => index >= 0 && index < modules

  // Each line of pixels begins with the number of its filter; 0 is none.
  const lines = Buffer.alloc(size * (1 + size * 4))
  let at = 0
  for (let y = 0; y < size; y++) {
    lines[at++] = 0
    for (let x = 0; x < size; x++) {
      const [row, column] = [moduleAt(y), moduleAt(x)]
      const shade = isInside(row) && isInside(column) && matrix.isDark(row, column) ? BLACK : WHITE
      lines.fill(shade, at, at + 3)
      lines[at + 3] = OPAQUE
      at += 4
    }
  }
  return encodePng(size, lines).toString('base64')
}

function encodePng(size: number, lines: Buffer): Buffer {
  const head = Buffer.alloc(8)
  head.writeUInt32BE(size, 0)
  head.writeUInt32BE(size, 4)
  return Buffer.concat([
    PNG_SIGNATURE,
    pngChunk('IHDR', Buffer.concat([head, Buffer.from(PNG_FORMAT)])),
    pngChunk('IDAT', deflateSync(lines)),
    pngChunk('IEND', Buffer.alloc(0)),
  ])
}

function pngChunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data])
  const frame = Buffer.alloc(8)
  frame.writeUInt32BE(data.length, 0)
  frame.writeUInt32BE(crc32(content), 4)
  return Buffer.concat([frame.subarray(0, 4), content, frame.subarray(4)])
}
