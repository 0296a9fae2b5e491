import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { reasonText } from '#contract/reasons'
import { isJsonObject, objectsIn, type JsonObject } from '../core/json-object'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { ClosedFileError, readSharedFile } from '../runtime-files/shared-file'

/** Reads the jobs from the gateway's answer or the runtime's file: either a list, or an object that holds it. */
export const readCronJobs = (record: unknown): JsonObject[] =>
  objectsIn(isJsonObject(record) ? record.jobs : record)

/** The runtime's own file of jobs, under either of its names. Where there is none, only the gateway knows the jobs. */
export const findJobFile = (): string | undefined =>
  ['jobs.json', 'cron.json'].map(name => join(getOpenClawConfigDir(), 'cron', name)).find(existsSync)

/** Undefined when there is no file. */
export async function readJobFile(): Promise<JsonObject[] | undefined> {
  const path = findJobFile()
  const bytes = path && (await readSharedFile(path, found => parse(found) !== undefined))
  if (!bytes) return undefined
  if (bytes.length === 0) return []
  const record = parse(bytes)
  // An empty list would say that there are no jobs.
  if (record === undefined) throw new ClosedFileError(reasonText('{path} holds no valid JSON', { path }))
  return readCronJobs(record)
}

function parse(bytes: Buffer): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    return undefined
  }
}
