import { app, net, protocol, type BrowserWindow } from 'electron'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { openDevToolsWithPage } from './dev-tools'
import { showErrorBox } from './error-box'
import { APPLICATION_FOLDER } from '../core/folders'
import { logger } from '../core/logger'
import { repeatNetworkStatus, startNetworkMonitor } from './network-monitor'
import { resolveUiFile } from '../core/ui-file'
import { DEVELOPMENT_SERVER, getUiUrl, PACKAGED_RENDERER_SCHEME } from '../core/ui-window'

/** The folder of the built UI. */
export function getPackagedRendererDistDir(): string {
  const besideService = join(APPLICATION_FOLDER, 'dist')
  return existsSync(join(besideService, 'index.html')) ? besideService : join(app.getAppPath(), 'dist')
}

/** Has to happen before the application is ready: makes our scheme's pages as good as a web site's. */
export function registerUiScheme(): void {
  const privileges = { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true }
  protocol.registerSchemesAsPrivileged([{ scheme: PACKAGED_RENDERER_SCHEME, privileges }])
}

/** Answers the scheme's addresses with files of the built UI and nothing else. */
export function registerPackagedRendererProtocolOnce(): void {
  if (DEVELOPMENT_SERVER || protocol.isProtocolHandled(PACKAGED_RENDERER_SCHEME)) return
  protocol.handle(PACKAGED_RENDERER_SCHEME, async request => {
    try {
      const file = resolveUiFile(getPackagedRendererDistDir(), new URL(request.url).pathname)
      if (!file) return new Response('Forbidden', { status: 403 })
      if (!existsSync(file)) return new Response('Not Found', { status: 404 })
      return await net.fetch(pathToFileURL(file).href)
    } catch (error) {
      logger.warn('packaged renderer protocol handle error:', error)
      return new Response('Internal Error', { status: 500 })
    }
  })
}

/** Loads the UI into a new main window and keeps its page informed about the network. */
export function loadMainWindowContents(window: BrowserWindow): void {
  window.webContents.on('did-finish-load', () => repeatNetworkStatus(window))
  startNetworkMonitor()
  openDevToolsWithPage(window)
  void (DEVELOPMENT_SERVER ? loadDevelopmentPage(window, DEVELOPMENT_SERVER) : loadBuiltPage(window))
}

async function loadDevelopmentPage(window: BrowserWindow, address: string): Promise<void> {
  // The window logs a failed load itself; a developer needs no box about it.
  await window.loadURL(address).catch(() => {})
}

async function loadBuiltPage(window: BrowserWindow): Promise<void> {
  const distDir = getPackagedRendererDistDir()
  const indexUrl = getUiUrl()
  try {
    await window.loadURL(indexUrl)
  } catch (error) {
    if (window.isDestroyed()) return
    logger.error('加载主页面失败:', error, { distDir, indexUrl })
    showErrorBox('pageMissing', `dist: ${distDir}\n${String(error)}`)
  }
}
