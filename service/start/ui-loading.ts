import { app, net, protocol, type BrowserWindow } from 'electron'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { openDevToolsWithPage } from './dev-tools'
import { showErrorBox } from './error-box'
import { APPLICATION_FOLDER } from '../core/folders'
import { logger } from '../core/logger'
import { checkAndNotify, repeatNetworkStatus, startNetworkMonitor } from './network-monitor'
import { resolveUiFile } from '../core/ui-file'
import { DEVELOPMENT_SERVER, getUiUrl, PACKAGED_RENDERER_SCHEME } from '../core/ui-window'

/** The folder of the built pages. */
export function getPackagedRendererDistDir(): string {
  const besideService = join(APPLICATION_FOLDER, 'dist')
  return existsSync(join(besideService, 'index.html')) ? besideService : join(app.getAppPath(), 'dist')
}

/** Gives pages under our own URL scheme the rights of a web site's. Has to run before the application is ready. */
export function registerUiScheme(): void {
  const privileges = {
    standard: true,
    secure: true,
    supportFetchAPI: true,
    corsEnabled: true,
    stream: true,
    // Without it the engine compiles the pages' code anew at every start.
    codeCache: true,
  }
  protocol.registerSchemesAsPrivileged([{ scheme: PACKAGED_RENDERER_SCHEME, privileges }])
}

/** Serves the files of the built pages, and no others, under our own URL scheme. */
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

/** Loads the page into a new main window and keeps it informed about the network. */
export function loadMainWindowContents(window: BrowserWindow): void {
  window.webContents.on('did-finish-load', () => repeatNetworkStatus(window))
  startNetworkMonitor()
  window.on('show', () => void checkAndNotify())
  window.on('restore', () => void checkAndNotify())
  openDevToolsWithPage(window)
  void (DEVELOPMENT_SERVER ? loadDevelopmentPage(window, DEVELOPMENT_SERVER) : loadBuiltPage(window))
}

async function loadDevelopmentPage(window: BrowserWindow, address: string): Promise<void> {
  // Ignored here, because the window logs a failed load itself, and a developer needs no error box.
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
