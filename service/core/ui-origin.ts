import { BrowserWindow } from 'electron'

/**
 * Scheme, "://" and host with port of an address; empty when it has none. Taken from the text,
 * because `URL.origin` answers "null" for our own scheme, as it does for any sandboxed frame.
 */
export function originOf(address: string): string {
  return /^[a-z][a-z0-9+.-]*:\/\/[^/\\?#]+/i.exec(address)?.[0].toLowerCase() ?? ''
}

/** Whether this is the origin that a living window of the application was loaded from. */
export function isUiOrigin(origin: string): boolean {
  return (
    origin !== '' &&
    BrowserWindow.getAllWindows().some(
      window => !window.isDestroyed() && originOf(window.webContents.getURL()) === origin,
    )
  )
}
