import type { BrowserWindow } from 'electron'

/**
 * Ends a window's full screen before `act` minimises or hides it: macOS can't minimise a full-screen window, and
 * hiding one leaves a black screen behind.
 */
export function withoutFullScreen(window: BrowserWindow, act: () => void): void {
  if (process.platform !== 'darwin' || !window.isFullScreen()) return act()
  window.once('leave-full-screen', act)
  window.setFullScreen(false)
}
