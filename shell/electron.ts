/**
 * Stands in for Electron where its program file can't be had. Each export is typed as the part
 * of Electron's own API that the application calls, so the compiler tells when the two drift apart.
 */
export { ipcMain } from './ipc-main'
export { Menu } from './menu'
export { nativeImage } from './native-image'
export { Tray } from './tray'
export { globalShortcut } from './global-shortcut'
export { app } from './app'
export { BrowserWindow } from './browser-window'
export { dialog } from './dialog'
export { net } from './net'
export {
  desktopCapturer,
  nativeTheme,
  powerMonitor,
  powerSaveBlocker,
  screen,
  shell,
  systemPreferences,
} from './operating-system'
export { protocol } from './protocol'
export { session } from './session'
export { safeStorage } from './safe-storage'
export { utilityProcess } from './utility-process'
