import { shell, type BrowserWindow, type WebPreferences } from 'electron'
import { join } from 'node:path'
import { shouldBlockBrowserLikeShortcut } from './browser-like-shortcuts'
import { logger } from './logger'
import { getPackagedRendererLocalOrigin } from './packaged-renderer-local-server'
import { isUiOrigin, originOf } from './ui-origin'

export const PACKAGED_RENDERER_SCHEME = 'volmerin-app'

/** Address of the development server for the pages; set by the tool that runs it. */
export const DEVELOPMENT_SERVER = process.env.ELECTRON_RENDERER_URL

/** Every window loads this same address; what is added behind a "#" says what the page shows. */
export function getUiUrl(): string {
  if (DEVELOPMENT_SERVER) return DEVELOPMENT_SERVER
  return `${getPackagedRendererLocalOrigin() ?? `${PACKAGED_RENDERER_SCHEME}://.`}/index.html`
}

/** Settings that give a window's page the bridge. */
export const UI_WEB_PREFERENCES: WebPreferences = {
  preload: join(import.meta.dirname, '..', 'preload', 'index.cjs'),
  contextIsolation: true,
  nodeIntegration: false,
  // The bridge loads the meeting kit's native library and reads files.
  sandbox: false,
  webviewTag: false,
}

/** Keeps other sites out of a window, since its page has the bridge, and switches browser shortcuts off. */
export function keepPageInPlace({ webContents }: BrowserWindow): void {
  webContents.setWindowOpenHandler(({ url }) => {
    // A click with Ctrl or Shift on one of the page's own links; only this window can show where it leads.
    if (!isUiOrigin(originOf(url))) openInBrowser(url)
    return { action: 'deny' }
  })
  webContents.on('will-navigate', event => {
    if (isUiOrigin(originOf(event.url))) return
    event.preventDefault()
    openInBrowser(event.url)
  })
  webContents.on('before-input-event', (event, input) => {
    if (shouldBlockBrowserLikeShortcut(input)) event.preventDefault()
  })
}

function openInBrowser(address: string): void {
  if (!/^https?:\/\//i.test(address)) return
  shell
    .openExternal(address)
    .catch((error: unknown) => logger.warn('Could not open a link in the browser:', address, error))
}
