import { readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const fileIn = (folder: string, what: string) =>
  join(folder, `kelvane-whatsapp-${what}-${process.getuid?.() ?? 0}`)

const read = (file: string) => {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return ''
  }
}

/**
 * Holds a phone before the screen: it reads this text, or whatever is shown. `folder` is the application's folder for
 * temporary files, where that isn't ours.
 */
export const scanWithPhone = (text = 'anything', folder = tmpdir()): void =>
  writeFileSync(fileIn(folder, 'scan'), text)

/** Whether the phone has read this text. It does so once. */
export function isScanned(text: string): boolean {
  const file = fileIn(tmpdir(), 'scan')
  const scanned = [text, 'anything'].includes(read(file))
  if (scanned) writeFileSync(file, '')
  return scanned
}

/** How many clients are connected to WhatsApp. */
export const countClients = (folder = tmpdir()): number => Number(read(fileIn(folder, 'clients')))

export const noteClients = (count: number): void => writeFileSync(fileIn(tmpdir(), 'clients'), `${count}`)
