import { sep } from 'node:path'

/**
 * The AppImage that this process runs from. A program that was started from somebody else's AppImage
 * inherits the same variables, but doesn't lie in its mount.
 */
export function runningAppImage(
  { APPIMAGE, APPDIR }: NodeJS.ProcessEnv = process.env,
  executable: string = process.execPath,
): string | undefined {
  return APPIMAGE && APPDIR && executable.startsWith(APPDIR + sep) ? APPIMAGE : undefined
}
