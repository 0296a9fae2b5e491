import { mkdirSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { writeWholeFile, writeWholeFileSync, type WriteOptions } from './whole-file'

/** Writes the whole file or leaves the former one: never half of it, also when the process dies. */
export async function writeJsonFile(path: string, value: unknown, options?: WriteOptions): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 })
  await writeWholeFile(path, JSON.stringify(value, null, 2), options)
}

/** As `writeJsonFile`. Every window waits with it, so it is for small files. */
export function writeJsonFileSync(path: string, value: unknown, options?: WriteOptions): void {
  mkdirSync(dirname(path), { recursive: true })
  writeWholeFileSync(path, JSON.stringify(value, null, 2), options)
}
