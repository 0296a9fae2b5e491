import { shell } from 'electron'
import path from 'node:path'
import { expandPath } from '../core/folders'
import { handle } from '../core/request-channel'

/** Addresses with other schemes could start a program on this computer. The last two open the system's settings. */
const EXTERNAL_SCHEMES = ['http:', 'https:', 'ms-settings:', 'x-apple.systempreferences:']

export function registerShellHandlers(): void {
  handle('shell:openExternal', openExternal)
  handle('shell:showItemInFolder', text => {
    if (isPath(text)) shell.showItemInFolder(expandPath(text))
  })
  handle('shell:openPath', text => (isPath(text) ? shell.openPath(expandPath(text)) : 'Failed to open path'))
}

/**
 * The system takes any other text for an address and starts the program that belongs to it ("some-app:a.pdf"). Of
 * "/a.exe\0.pdf" it opens the first part.
 */
export const isPath = (text: string, system: path.PlatformPath = path): boolean =>
  system.isAbsolute(expandPath(text)) && !text.includes('\0')

export async function openExternal(
  address: string,
  open = (allowed: string) => shell.openExternal(allowed),
): Promise<void> {
  if (!URL.canParse(address) || !EXTERNAL_SCHEMES.includes(new URL(address).protocol)) {
    throw new Error(`This address can't be opened outside the application: ${address}`)
  }
  await open(address)
}
