import { app, BrowserWindow, globalShortcut } from 'electron'
import { logger } from '../core/logger'
import { getMainWindow } from './main-window'

const SHORTCUTS =
  process.platform === 'darwin'
    ? ['Command+Alt+I', 'Command+Alt+Shift+D']
    : ['F12', 'Control+Shift+I', 'Control+Alt+Shift+D']

/**
 * Whether the developer tools were asked for on the command line. Only Electron lets the application open them; in our own
 * shell the browser's own tools serve.
 */
function isDeveloperMode(): boolean {
  const args = process.argv.slice(app.isPackaged ? 1 : 2)
  return 'electron' in process.versions && (args.includes('--devtools') || args.includes('--debug'))
}

/** In developer mode, opens the developer tools as soon as the window is visible. */
export function openDevToolsWithPage(window: BrowserWindow): void {
  if (!isDeveloperMode()) return
  const openWhenVisible = (reason: string) => {
    if (window.isDestroyed()) return
    if (window.isVisible()) return openAndFocusDevTools(window, reason)
    window.once('show', () => setTimeout(() => openAndFocusDevTools(window, reason), 100))
  }
  window.webContents.once('did-finish-load', () => openWhenVisible('did-finish-load'))
  window.once('ready-to-show', () => setTimeout(() => openWhenVisible('ready-to-show(+300ms)'), 300))
}

/** The shortcuts are system-wide, so that they also work while the developer tools' window has the focus. */
export function registerDevToolsShortcuts(): void {
  if (!isDeveloperMode()) return
  try {
    for (const shortcut of SHORTCUTS) {
      const registered = globalShortcut.register(shortcut, () => toggleDevTools(shortcut))
      if (registered) logger.info(`[DevTools] 快捷键已注册: ${shortcut}`)
      else logger.warn(`[DevTools] 快捷键注册失败（可能被系统占用）: ${shortcut}`)
    }
  } catch (error) {
    logger.warn('注册 DevTools 快捷键失败:', error)
  }
}

function toggleDevTools(shortcut: string): void {
  const window = BrowserWindow.getFocusedWindow() ?? getMainWindow()
  if (!window || window.isDestroyed()) return
  const reason = `shortcut(${shortcut})`
  if (!window.webContents.isDevToolsOpened()) return openAndFocusDevTools(window, reason)
  window.webContents.closeDevTools()
  logger.info(`[DevTools] ${reason}: closeDevTools invoked`)
}

/** Electron places the window of the developer tools, and moves it back onto a screen if it lies outside of all. */
function openAndFocusDevTools(window: BrowserWindow, reason: string): void {
  if (window.isDestroyed()) return
  const { webContents } = window
  if (webContents.isDevToolsOpened()) {
    webContents.devToolsWebContents?.focus()
    logger.info(`[DevTools] ${reason}: already opened, focused`)
    return
  }
  webContents.openDevTools({ mode: 'detach', activate: true })
  logger.info(`[DevTools] ${reason}: openDevTools(detach) invoked`)
}
