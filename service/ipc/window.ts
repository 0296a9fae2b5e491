import type { BrowserWindow } from 'electron'
import { logger } from '../core/logger'
import { handle } from '../core/request-channel'
import { closeIntoTray } from '../desktop/close-into-tray'

export function registerWindowHandlers(mainWindow: BrowserWindow): void {
  handle('window:minimize', () => mainWindow.minimize())
  handle('window:maximize', () =>
    mainWindow.isMaximized() ? mainWindow.unmaximize() : mainWindow.maximize(),
  )
  handle('window:close', () => closeIntoTray(mainWindow))
  handle('window:isMaximized', () => mainWindow.isMaximized())
  handle('window:setAlwaysOnTop', wanted => {
    const on = typeof wanted === 'boolean' ? wanted : Boolean(wanted?.enabled)
    try {
      mainWindow.setAlwaysOnTop(on, 'floating')
    } catch (error) {
      logger.warn('[window] setAlwaysOnTop failed', { on, error: String(error) })
    }
    return { ok: true } as const
  })
}
