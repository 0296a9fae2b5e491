import { appendFileSync, existsSync, mkdirSync, readFileSync, renameSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { readJsonFile, writeJsonFile } from '../json-file'
import { habits } from './habits'

/** A path in the folder where the runtime keeps everything that outlasts a restart. */
export const inRuntimeFolder = (...path: string[]): string => join(homedir(), '.openclaw', ...path)

/**
 * Where an earlier runtime has this file, today's has it in its database: a folder that nobody else reads. What it finds
 * of an earlier one, it takes there.
 */
export function inDatabase(file: string, place = join('database', file)): string {
  if (habits.areEarlier) return file
  if (existsSync(inRuntimeFolder(file))) {
    mkdirSync(dirname(inRuntimeFolder(place)), { recursive: true })
    renameSync(inRuntimeFolder(file), inRuntimeFolder(place))
  }
  return place
}

export const readRecord = <T>(path: string, missing: T): T => readJsonFile(inRuntimeFolder(path), missing)

export const writeRecord = (path: string, record: unknown): void =>
  writeJsonFile(inRuntimeFolder(path), record)

/** Adds a line to a log. */
export function appendRecord(path: string, record: object): void {
  const file = inRuntimeFolder(path)
  mkdirSync(dirname(file), { recursive: true })
  appendFileSync(file, `${JSON.stringify(record)}\n`)
}

/** The lines of a log; none when it isn't there. */
export function readRecords(path: string): object[] {
  const file = inRuntimeFolder(path)
  const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n').filter(Boolean) : []
  return lines.map(line => JSON.parse(line) as object)
}
