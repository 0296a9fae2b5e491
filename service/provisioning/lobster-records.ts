import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { prepareFolder } from '../core/json-file'
import { listOf, parseJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { writeWholeFile } from '../core/whole-file'

/** Undefined when there is none, or none that can be read. */
export async function readJsonFile(path: string): Promise<JsonObject | undefined> {
  if (!existsSync(path)) return undefined
  const document = parseJsonObject(await readFile(path, 'utf8').catch(String))
  if (!document) logger.warn(`Failed to read JSON file: ${path}`)
  return document
}

/** Remembers what came with the application, so that only that is ever removed. */
export async function writeRecord(path: string, record: JsonObject): Promise<void> {
  prepareFolder(path)
  const document = { source: 'pendrix-lobster-pool', ...record, syncedAt: new Date().toISOString() }
  await writeWholeFile(path, `${JSON.stringify(document, null, 2)}\n`)
}

/** Names and ids from a record. */
export const textsOf = (list: unknown): string[] => listOf(list).filter(one => typeof one === 'string')
