import { readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { writeWholeFile } from './whole-file'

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

export const writeJsonFile = (file: string, value: unknown): void =>
  writeWholeFile(file, JSON.stringify(value, null, 2))
