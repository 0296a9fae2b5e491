import { readJsonFile, sharedFile, writeJsonFile } from '../json-file'

const SCAN = 'whatsapp-scan'
const CLIENTS = 'whatsapp-clients'

/**
 * Holds a phone before the screen: it reads this text, or whatever is shown. `folder` is the application's folder for
 * temporary files, where that isn't ours.
 */
export const scanWithPhone = (text = 'anything', folder?: string): void =>
  writeJsonFile(sharedFile(SCAN, folder), text)

/** Whether the phone has read this text. It does so once. */
export function isScanned(text: string): boolean {
  const scanned = [text, 'anything'].includes(readJsonFile(sharedFile(SCAN), ''))
  if (scanned) writeJsonFile(sharedFile(SCAN), '')
  return scanned
}

/** How many clients are connected to WhatsApp. */
export const countClients = (folder?: string): number => readJsonFile(sharedFile(CLIENTS, folder), 0)

export const noteClients = (count: number): void => writeJsonFile(sharedFile(CLIENTS), count)
