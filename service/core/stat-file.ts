import { lstatSync, statSync, type Stats } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { reasonText } from '#contract/reasons'

/** Raises unless the path leads to a regular file: reading a device would never end, and a pipe might never begin. */
export const statFile = async (path: string): Promise<Stats> => refuseOthers(path, await stat(path))

/** As `statFile`, but every window stands still meanwhile. */
export const statFileSync = (path: string): Stats => refuseOthers(path, statSync(path))

function refuseOthers(path: string, found: Stats): Stats {
  if (!found.isFile()) throw new Error(reasonText('Not a file: {path}', { path }))
  return found
}

/** The text of a regular file; raises for anything else. */
export async function readTextFile(path: string): Promise<string> {
  await statFile(path)
  return await readFile(path, 'utf8')
}

/**
 * Whether an error says that there is no file, and a new one may be made. A link to a file that is missing, maybe for a
 * while, would be replaced by it.
 */
export const isNoFile = (error: unknown, path: string): boolean =>
  (error as NodeJS.ErrnoException).code === 'ENOENT' &&
  !lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink()
