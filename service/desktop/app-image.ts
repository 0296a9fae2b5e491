import { app } from 'electron'
import { sep } from 'node:path'

/**
 * The AppImage that this process runs from. A program that was started from somebody else's AppImage
 * inherits the same variables, but doesn't lie in its mount.
 */
export function runningAppImage(): string | undefined {
  const { APPIMAGE, APPDIR } = process.env
  return APPIMAGE && APPDIR && process.execPath.startsWith(APPDIR + sep) ? APPIMAGE : undefined
}

/** Ends the application and starts it again. The program file of an AppImage lies in a mount that ends with it. */
export function relaunch(): void {
  const execPath = runningAppImage()
  app.relaunch(execPath ? { execPath } : {})
  app.quit()
}
