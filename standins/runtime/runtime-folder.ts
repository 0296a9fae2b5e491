import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'

/** Everything that the runtime remembers lies here, so it is there again after a restart. */
export const inRuntimeFolder = (...path: string[]): string => join(homedir(), '.openclaw', ...path)

/** A JSON file of the runtime's folder. One that isn't there reads as `missing`; one that is broken is an error. */
export function readRecord<T>(path: string, missing: T): T {
  let content: string
  try {
    content = readFileSync(inRuntimeFolder(path), 'utf8')
  } catch {
    return missing
  }
  return JSON.parse(content) as T
}

export function writeRecord(path: string, record: unknown): void {
  const file = inRuntimeFolder(path)
  const unfinished = `${file}.${process.pid}`
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(unfinished, JSON.stringify(record, null, 2), { mode: 0o600 })
  renameSync(unfinished, file)
}
