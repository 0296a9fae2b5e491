import { mkdirSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import writeFileAtomic from 'write-file-atomic'

interface WriteOptions {
  /** Of a new file; one that is there keeps its mode. */
  mode?: number
}

/** On Windows virus scanners and indexers hold a file for moments, and it can't be replaced meanwhile. */
const HELD_OPEN = ['EPERM', 'EACCES', 'EBUSY']
const ATTEMPTS = 20
const PAUSE_MS = 50

/** Writes the whole file or leaves the former one: never half of it, also when the process dies. */
export async function writeJsonFile(path: string, value: unknown, options: WriteOptions = {}): Promise<void> {
  const text = JSON.stringify(value, null, 2)
  await mkdir(dirname(path), { recursive: true, mode: 0o700 })
  for (let attempt = 1; ; attempt++) {
    try {
      return await writeFileAtomic(path, text, options)
    } catch (error) {
      if (!isWorthAnotherTry(error, attempt)) throw error
    }
    await sleep(PAUSE_MS)
  }
}

/** As `writeJsonFile`. Every window waits with it, so it is for small files. */
export function writeJsonFileSync(path: string, value: unknown, options: WriteOptions = {}): void {
  const text = JSON.stringify(value, null, 2)
  mkdirSync(dirname(path), { recursive: true })
  for (let attempt = 1; ; attempt++) {
    try {
      return writeFileAtomic.sync(path, text, options)
    } catch (error) {
      if (!isWorthAnotherTry(error, attempt)) throw error
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
  }
}

function isWorthAnotherTry(error: unknown, attempt: number): boolean {
  const { code = '' } = error as NodeJS.ErrnoException
  return process.platform === 'win32' && attempt < ATTEMPTS && HELD_OPEN.includes(code)
}
