import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { parseJsonObject, type JsonObject } from './json-object'
import { logger } from './logger'
import { readTextFile } from './stat-file'
import {
  UNFINISHED_MARK,
  writeWholeFile,
  writeWholeFileSync,
  type LateWriteOptions,
  type WriteOptions,
} from './whole-file'

/** An unfinished file of this age is abandoned: no write takes nearly as long. */
const ABANDONED_AFTER_MS = 60_000

/** Undefined when the file is missing or holds no JSON object. */
export async function readJsonFile(path: string): Promise<JsonObject | undefined> {
  if (!existsSync(path)) return undefined
  const document = parseJsonObject(await readTextFile(path).catch(String))
  if (!document) logger.warn(`Failed to read JSON file: ${path}`)
  return document
}

/** Writes the whole file or leaves the former one, even when the process dies meanwhile. */
export async function writeJsonFile(path: string, value: unknown, options?: LateWriteOptions): Promise<void> {
  prepareFolder(path)
  await writeWholeFile(path, asText(value), options)
}

/** As `writeJsonFile`, but every window stands still meanwhile: only for small files. */
export function writeJsonFileSync(path: string, value: unknown, options?: WriteOptions): void {
  prepareFolder(path)
  writeWholeFileSync(path, asText(value), options)
}

const asText = (value: unknown) => `${JSON.stringify(value, null, 2)}\n`

/**
 * Makes the folder of a file, and deletes the unfinished copies that a process left there when it was killed while
 * writing: they may hold secrets.
 */
export function prepareFolder(path: string): void {
  const folder = dirname(path)
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const prefix = basename(path) + UNFINISHED_MARK
  for (const name of readdirSync(folder)) {
    if (!name.startsWith(prefix)) continue
    const unfinished = join(folder, name)
    try {
      if (Date.now() - statSync(unfinished).mtimeMs > ABANDONED_AFTER_MS) rmSync(unfinished)
    } catch {
      // Another program holds the copy open: the next write tries again.
    }
  }
}
