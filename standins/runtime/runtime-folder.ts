import { appendFileSync, mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { readJsonFile, writeJsonFile } from '../json-file'

/** A path in the folder where the runtime keeps everything that outlasts a restart. */
export const inRuntimeFolder = (...path: string[]): string => join(homedir(), '.openclaw', ...path)

export const readRecord = <T>(path: string, missing: T): T => readJsonFile(inRuntimeFolder(path), missing)

export const writeRecord = (path: string, record: unknown): void =>
  writeJsonFile(inRuntimeFolder(path), record)

/** Adds a line to a log. */
export function appendRecord(path: string, record: object): void {
  const file = inRuntimeFolder(path)
  mkdirSync(dirname(file), { recursive: true })
  appendFileSync(file, `${JSON.stringify(record)}\n`)
}
