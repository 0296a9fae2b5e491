import { readJsonFile, sharedFile, writeJsonFile } from '../json-file'

const SCAN = 'whatsapp-scan'
const CLIENTS = 'whatsapp-clients'

/**
 * Has a phone scan the code with this text or, by default, any code that is shown. `folder` is the application's
 * folder for temporary files, if this process has another.
 */
export const scanWithPhone = (text = 'anything', folder?: string): void =>
  writeJsonFile(sharedFile(SCAN, folder), text)

/** Whether the phone has scanned the code with this text. Each scan counts once. */
export function isScanned(text: string): boolean {
  const scanned = [text, 'anything'].includes(readJsonFile(sharedFile(SCAN), ''))
  if (scanned) writeJsonFile(sharedFile(SCAN), '')
  return scanned
}

/** How many clients are connected to WhatsApp. */
export const countClients = (folder?: string): number => readJsonFile(sharedFile(CLIENTS, folder), 0)

export const noteClients = (count: number): void => writeJsonFile(sharedFile(CLIENTS), count)
