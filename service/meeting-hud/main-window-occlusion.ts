import type { BrowserWindow } from 'electron'
import { loadWin32Api, type NativeWindow, type NativeWindows } from './windows-foreground'

/** The covered share from which a window counts as hidden: shadows and rounded corners never cover all of it. */
const COVER_RATIO_THRESHOLD = 0.92

type Window = Pick<
  BrowserWindow,
  'isDestroyed' | 'isMinimized' | 'isFocused' | 'isVisible' | 'getNativeWindowHandle'
>

/**
 * Whether the user can't see the main window, because another program's window covers it or because it is hidden.
 * `overlayWindows` are the application's own floating windows: they don't cover the main window, but while one of them
 * has the focus, the user isn't looking at the main window either.
 */
export function isMainWindowFullyOccludedForMeetingHudOverlay(
  mainWindow: Window,
  overlayWindows: Window[],
  platform: NodeJS.Platform = process.platform,
  loadWindows: () => NativeWindows | undefined = loadWin32Api,
): boolean {
  if (mainWindow.isDestroyed() || mainWindow.isMinimized()) return false
  const overlays = overlayWindows.filter(window => !window.isDestroyed())
  if (overlays.some(window => window.isFocused())) return true
  if (platform === 'darwin') return !mainWindow.isVisible() && !mainWindow.isFocused()
  if (platform !== 'win32' || !mainWindow.isVisible()) return false

  const windows = loadWindows()
  const main = windows?.find(handleOf(mainWindow))
  const foreground = windows?.foreground()
  if (!main || !foreground || foreground.handle === main.handle) return false
  // The window in front is another one of the application, a dialog for example.
  if (foreground.processId === process.pid) return overlays.some(window => window.isVisible())
  return foreground.isVisible && coverRatio(foreground, main) >= COVER_RATIO_THRESHOLD
}

/** Electron gives the handle as the bytes of a pointer; only its lower half is ever used. */
function handleOf(window: Window): number {
  const handle = window.getNativeWindowHandle()
  return handle.length >= 4 ? handle.readUInt32LE() : 0
}

/** The share of `below` that lies behind `above`. */
function coverRatio({ rect: above }: NativeWindow, { rect: below }: NativeWindow): number {
  const width = Math.min(above.right, below.right) - Math.max(above.left, below.left)
  const height = Math.min(above.bottom, below.bottom) - Math.max(above.top, below.top)
  const area = (below.right - below.left) * (below.bottom - below.top)
  return width > 0 && height > 0 ? (width * height) / area : 0
}
