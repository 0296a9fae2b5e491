import { shell } from 'electron'
import { expandPath } from '../core/folders'
import { handle } from '../core/request-channel'

/** Addresses with other schemes could start a program on this computer. The last two open the system's settings. */
const EXTERNAL_SCHEMES = ['http:', 'https:', 'ms-settings:', 'x-apple.systempreferences:']

export function registerShellHandlers(): void {
  handle('shell:openExternal', openExternal)
  handle('shell:showItemInFolder', path => shell.showItemInFolder(expandPath(path)))
  handle('shell:openPath', path => shell.openPath(expandPath(path)))
}

export async function openExternal(
  address: string,
  open = (allowed: string) => shell.openExternal(allowed),
): Promise<void> {
  if (!URL.canParse(address) || !EXTERNAL_SCHEMES.includes(new URL(address).protocol)) {
    throw new Error(`This address can't be opened outside the application: ${address}`)
  }
  await open(address)
}
