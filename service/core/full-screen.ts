import type { BrowserWindow } from 'electron'

/** macOS can't minimise a window that fills the screen, and leaves a black screen behind when it is hidden. */
export function withoutFullScreen(window: BrowserWindow, act: () => void): void {
  if (process.platform !== 'darwin' || !window.isFullScreen()) return act()
  window.once('leave-full-screen', act)
  window.setFullScreen(false)
}
