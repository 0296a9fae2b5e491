import { app } from 'electron'
import { mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/** Where the program's files lie: the built service process is two levels below. */
export const APPLICATION_FOLDER = join(import.meta.dirname, '..', '..')

/** The folder in the user's home that holds the application's files. */
export function getTernWickConfigDir(): string {
  return join(homedir(), '.tern-wick')
}

/** An installed application has its resources beside the program, a source tree in its own folder. */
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

/** Whether a name or an id from outside is safe in a path: it names one folder or file and can't lead elsewhere. */
export function isFolderName(name: string): boolean {
  return !/^\.{0,2}$|[/\\\p{Cc}]/u.test(name)
}
