import { writeJsonFile } from '../core/json-file'
import { listOf, type JsonObject } from '../core/json-object'

/** Records what came with the application, so that nothing else is ever removed. */
export async function writeRecord(path: string, record: JsonObject): Promise<void> {
  const document = { source: 'pendrix-lobster-pool', ...record, syncedAt: new Date().toISOString() }
  await writeJsonFile(path, document)
}

/** Names and ids from a record. */
export const textsOf = (list: unknown): string[] => listOf(list).filter(one => typeof one === 'string')
