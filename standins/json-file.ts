import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'

/**
 * The file in which one person's processes share the state of a stand-in. `folder` is the temporary folder of those
 * processes, if this one has another.
 */
export const sharedFile = (name: string, folder = tmpdir()): string =>
  join(folder, `kelvane-${name}-${process.getuid?.() ?? 0}.json`)

/** Returns `missing` when the file isn't there. A broken file is an error. */
export function readJsonFile<T>(file: string, missing: T): T {
  let content: string
  try {
    content = readFileSync(file, 'utf8')
  } catch {
    return missing
  }
  return JSON.parse(content) as T
}

/** Replaces the file at once, so that no reader finds half of it. Only its owner may read it: some of it is secret. */
export function writeJsonFile(file: string, value: unknown): void {
  const unfinished = `${file}.${process.pid}`
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(unfinished, JSON.stringify(value, null, 2), { mode: 0o600 })
  renameSync(unfinished, file)
}
