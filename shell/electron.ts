/**
 * Stands in for Electron where its program file can't be had. Each export is typed as the part
 * of Electron's own API that the application calls, so the compiler tells when the two drift apart.
 */
export { ipcMain } from './ipc-main'
export { Menu } from './menu'
export { nativeImage } from './native-image'
export { Tray } from './tray'
export { globalShortcut } from './global-shortcut'
export { net } from './net'
export { safeStorage } from './safe-storage'
