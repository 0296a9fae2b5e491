import { chromium } from '@playwright/test'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { findChromium } from '../shell/find-chromium'

const FOLDER = 'resources/icons'
const WINDOWS_SIZES = [16, 20, 24, 32, 40, 48, 64, 128, 256]

/** Draws the icons again from their SVG files: `node scripts/run.mjs icons`. */
export default async function icons(): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage()

  async function draw(name: string, size: number): Promise<Buffer> {
    const drawing = readFileSync(join(FOLDER, name), 'utf8')
    await page.setViewportSize({ width: size, height: size })
    await page.setContent(`<style>body{margin:0}svg{display:block}</style>${drawing}`)
    return page.screenshot({ omitBackground: true })
  }

  const write = (name: string, image: Buffer) => writeFileSync(join(FOLDER, name), image)
  write('icon.png', await draw('logo.svg', 512))
  write('32x32.png', await draw('logo.svg', 32))
  // macOS wants black on transparent here, and takes the "@2x" file on sharp screens by itself.
  write('tray-icon-Template.png', await draw('tray-icon-Template.svg', 16))
  write('tray-icon-Template@2x.png', await draw('tray-icon-Template.svg', 32))

  const images: Buffer[] = []
  for (const size of WINDOWS_SIZES) images.push(await draw('logo.svg', size))
  write('icon.ico', windowsIcon(images))

  await browser.close()
}

/** An .ico file: a header, one entry of 16 bytes for each image, then the PNG images themselves. */
function windowsIcon(images: Buffer[]): Buffer {
  const header = Buffer.alloc(6 + 16 * images.length)
  header.writeUInt16LE(1, 2)
  header.writeUInt16LE(images.length, 4)
  let offset = header.length
  images.forEach((image, index) => {
    const entry = 6 + 16 * index
    const size = WINDOWS_SIZES[index] ?? 0
    // Width and height have one byte each, in which 0 means 256.
    header.writeUInt8(size % 256, entry)
    header.writeUInt8(size % 256, entry + 1)
    header.writeUInt16LE(1, entry + 4)
    header.writeUInt16LE(32, entry + 6)
    header.writeUInt32LE(image.length, entry + 8)
    header.writeUInt32LE(offset, entry + 12)
    offset += image.length
  })
  return Buffer.concat([header, ...images])
}
