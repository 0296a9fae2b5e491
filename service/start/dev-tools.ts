import { app, BrowserWindow, globalShortcut } from 'electron'
import { logger } from '../core/logger'
import { getMainWindow } from './main-window'

const SHORTCUTS =
  process.platform === 'darwin'
    ? ['Command+Alt+I', 'Command+Alt+Shift+D']
    : ['F12', 'Control+Shift+I', 'Control+Alt+Shift+D']

/** Whether the user asked for the developer tools on the command line. */
export function shouldOpenDevTools(): boolean {
  const args = process.argv.slice(app.isPackaged ? 1 : 2)
  return args.includes('--devtools') || args.includes('--debug')
}

/** Only Electron brings the tools along; a plain browser that shows our windows has its own. */
function isDeveloperMode(): boolean {
  return 'electron' in process.versions && (!app.isPackaged || shouldOpenDevTools())
}

/** In developer mode the tools open by themselves once the window can be seen. */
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

/** System-wide, so that they work while the tools' own window has the focus. */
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

/** The shell places the tools' window itself and moves it back onto a screen when it lies beside all. */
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
