import type { BrowserWindow } from 'electron'

/** Shows a window to its user and gives it the keyboard, whatever state it is in. */
export function bringForward(window: BrowserWindow): void {
  if (window.isDestroyed()) return
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
}
