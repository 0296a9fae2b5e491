import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'

/** What one person's processes know of each other's stand-ins. `folder` is theirs for temporary files, where it isn't ours. */
export const sharedFile = (name: string, folder = tmpdir()): string =>
  join(folder, `kelvane-${name}-${process.getuid?.() ?? 0}.json`)

/** A file that isn't there reads as `missing`; one that is broken is an error. */
export function readJsonFile<T>(file: string, missing: T): T {
  let content: string
  try {
    content = readFileSync(file, 'utf8')
  } catch {
    return missing
  }
  return JSON.parse(content) as T
}

/** Whoever reads it meanwhile finds the old content or the new one. Some of it is secret. */
export function writeJsonFile(file: string, value: unknown): void {
  const unfinished = `${file}.${process.pid}`
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(unfinished, JSON.stringify(value, null, 2), { mode: 0o600 })
  renameSync(unfinished, file)
}
