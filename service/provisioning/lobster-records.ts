import { prepareFolder } from '../core/json-file'
import { listOf, type JsonObject } from '../core/json-object'
import { writeWholeFile } from '../core/whole-file'

/** Records what came with the application, so that nothing else is ever removed. */
export async function writeRecord(path: string, record: JsonObject): Promise<void> {
  prepareFolder(path)
  const document = { source: 'pendrix-lobster-pool', ...record, syncedAt: new Date().toISOString() }
  await writeWholeFile(path, `${JSON.stringify(document, null, 2)}\n`)
}

/** Names and ids from a record. */
export const textsOf = (list: unknown): string[] => listOf(list).filter(one => typeof one === 'string')
