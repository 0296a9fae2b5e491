import type { Dirent } from 'node:fs'
import { copyFile, lstat, mkdir, readdir, readlink, rm, symlink } from 'node:fs/promises'
import { join } from 'node:path'

/** All at once they would leave nobody else a turn, and one after another they would take minutes. */
const AT_ONCE = 16

/** For folders with tens of thousands of files, during which the process goes on answering. */
export async function forEachEntry(
  folder: string,
  work: (path: string, entry: Dirent) => unknown,
): Promise<void> {
  const entries = await readdir(folder, { withFileTypes: true })
  for (let done = 0; done < entries.length; done += AT_ONCE) {
    const next = entries.slice(done, done + AT_ONCE)
    await Promise.all(next.map(entry => work(join(folder, entry.name), entry)))
  }
}

/** Copies a file, or a folder with everything below it, to where there is none. Links stay what they are. */
export async function copyAll(source: string, target: string): Promise<void> {
  const found = await lstat(source)
  if (found.isSymbolicLink()) return symlink(await readlink(source), target)
  if (!found.isDirectory()) return copyFile(source, target)
  await mkdir(target, { recursive: true })
  await forEachEntry(source, (path, { name }) => copyAll(path, join(target, name)))
}

/** Removes whatever stands there, if anything does. */
export async function removeAll(path: string): Promise<void> {
  const found = await lstat(path).catch(() => undefined)
  if (found?.isDirectory()) await forEachEntry(path, removeAll)
  // Also what somebody has put there meanwhile.
  await rm(path, { recursive: true, force: true, maxRetries: 3 })
}
