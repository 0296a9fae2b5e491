import type { Dirent } from 'node:fs'
import { copyFile, lstat, mkdir, readdir, readFile, readlink, rm, symlink } from 'node:fs/promises'
import { join } from 'node:path'

/** With more files at once the process would stop responding; one after another they would take minutes. */
const FILES_AT_ONCE = 16

/** Calls `work` for each entry of a folder that may hold tens of thousands: several files at once, then each folder. */
export async function forEachEntry(
  folder: string,
  work: (path: string, entry: Dirent) => unknown,
): Promise<void> {
  const entries = await readdir(folder, { withFileTypes: true })
  const visit = (entry: Dirent) => work(join(folder, entry.name), entry)
  const files = entries.filter(entry => !entry.isDirectory())
  for (let done = 0; done < files.length; done += FILES_AT_ONCE) {
    await Promise.all(files.slice(done, done + FILES_AT_ONCE).map(visit))
  }
  for (const entry of entries) if (entry.isDirectory()) await visit(entry)
}

/** Whether a file has the other's content, or a folder the same files as the other one. */
export async function isSame(one: string, other: string, ignored: readonly string[] = []): Promise<boolean> {
  const [a, b] = await Promise.all([one, other].map(path => lstat(path).catch(() => undefined)))
  if (a?.isFile() && b?.isFile())
    return a.size === b.size && (await readFile(one)).equals(await readFile(other))
  if (!a?.isDirectory() || !b?.isDirectory()) return false

  const list = async (folder: string) =>
    (await readdir(folder)).filter(name => !ignored.includes(name)).toSorted()
  let same = (await list(one)).join('/') === (await list(other)).join('/')
  await forEachEntry(one, async (path, { name }) => {
    if (same && !ignored.includes(name) && !(await isSame(path, join(other, name)))) same = false
  })
  return same
}

/** Copies a file, or a folder with everything below it, to a path that doesn't exist yet. Links stay links. */
export async function copyAll(source: string, target: string): Promise<void> {
  const found = await lstat(source)
  if (found.isSymbolicLink()) return symlink(await readlink(source), target)
  if (!found.isDirectory()) return copyFile(source, target)
  await mkdir(target, { recursive: true })
  await forEachEntry(source, (path, { name }) => copyAll(path, join(target, name)))
}

/** Removes the file, link or folder at this path, if there is one. */
export async function removeAll(path: string): Promise<void> {
  const found = await lstat(path).catch(() => undefined)
  if (found?.isDirectory()) await forEachEntry(path, removeAll)
  // Recursive, since somebody may have put files into the folder meanwhile.
  if (found) await rm(path, { recursive: true, force: true, maxRetries: 3 })
}
