import { logger } from '../core/logger'
import { handle } from '../core/request-channel'
import { closeIntoTray } from '../desktop/close-into-tray'
import type { Services } from '../services'

export function registerWindowHandlers({ getMainWindow }: Pick<Services, 'getMainWindow'>): void {
  handle('window:minimize', () => getMainWindow()?.minimize())
  handle('window:maximize', () => {
    const window = getMainWindow()
    if (window?.isMaximized()) window.unmaximize()
    else window?.maximize()
  })
  handle('window:close', () => {
    const window = getMainWindow()
    if (window) closeIntoTray(window)
  })
  handle('window:isMaximized', () => getMainWindow()?.isMaximized() ?? false)
  handle('window:setAlwaysOnTop', wanted => {
    const on = typeof wanted === 'boolean' ? wanted : Boolean(wanted?.enabled)
    try {
      getMainWindow()?.setAlwaysOnTop(on, 'floating')
    } catch (error) {
      logger.warn('[window] setAlwaysOnTop failed', { on, error: String(error) })
    }
    return { ok: true } as const
  })
}
