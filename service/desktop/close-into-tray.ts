import { app, type BrowserWindow } from 'electron'
import { withoutFullScreen } from '../core/full-screen'
import { logger } from '../core/logger'
import { ensureTray, recreateTray } from './tray'

/** Hides the main window when the user closes it. Without a tray icon to bring it back, the application quits. */
export function closeIntoTray(window: BrowserWindow): void {
  if (recreateTray(window) || ensureTray(window)) return withoutFullScreen(window, () => window.hide())
  logger.warn('关闭窗口时托盘不可用，改为退出应用')
  app.quit()
}
