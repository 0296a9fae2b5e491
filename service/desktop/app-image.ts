import { sep } from 'node:path'

/**
 * The AppImage that this process runs from. A program that was started from somebody else's AppImage
 * inherits the same variables, but doesn't lie in its mount.
 */
export function runningAppImage(): string | undefined {
  const { APPIMAGE, APPDIR } = process.env
  return APPIMAGE && APPDIR && process.execPath.startsWith(APPDIR + sep) ? APPIMAGE : undefined
}
