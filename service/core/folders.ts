import { app } from 'electron'
import { mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/** The service process runs from one flat folder, two levels below the application's own. */
export const APPLICATION_FOLDER = join(import.meta.dirname, '..', '..')

/** The application's own folder in the user's home. */
export function getTernWickConfigDir(): string {
  return join(homedir(), '.tern-wick')
}

/** An installed application keeps its resources beside the program, a source tree in itself. */
export function getResourcesDir(): string {
  return join(app.isPackaged ? process.resourcesPath : APPLICATION_FOLDER, 'resources')
}

export function getIconsDir(): string {
  return join(getResourcesDir(), 'icons')
}

/** Replaces a leading "~" by the user's home. */
export function expandPath(path: string): string {
  return path.startsWith('~') ? homedir() + path.slice(1) : path
}

export function ensureDir(folder: string): void {
  mkdirSync(folder, { recursive: true })
}

/** Whether a name or an id from outside may become part of a path: as one folder or file, and no way elsewhere. */
export function isFolderName(name: string): boolean {
  return !/^\.{0,2}$|[/\\]/.test(name)
}
