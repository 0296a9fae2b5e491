import { writeFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import writeFileAtomic from 'write-file-atomic'

export interface WriteOptions {
  /** Without one, a file that is there keeps its own. */
  mode?: number
}

export interface LateWriteOptions extends WriteOptions {
  /** Called when all is written and only has to be put into place. What it raises leaves the former file. */
  beforeReplacing?: () => Promise<void>
}

/** On Windows virus scanners and indexers hold a file for moments, and it can't be replaced meanwhile. */
const HELD_OPEN = ['EPERM', 'EACCES', 'EBUSY']
const ATTEMPTS = 20
const PAUSE_MS = 50

/**
 * Writes the whole file or leaves the former one: never half of it, also when the process dies or the disk is full.
 * The package only names the unfinished file and puts it into place. Its own writing takes no notice when a disk had
 * room for a part.
 */
export async function writeWholeFile(
  path: string,
  content: string | Uint8Array,
  { beforeReplacing, ...options }: LateWriteOptions = {},
): Promise<void> {
  const tmpfileCreated = async (unfinished: string) => {
    await writeFile(unfinished, content, { flush: true })
    await beforeReplacing?.()
  }
  for (let attempt = 1; ; attempt++) {
    try {
      return await writeFileAtomic(path, '', { ...options, tmpfileCreated, fsync: false })
    } catch (error) {
      if (!isWorthAnotherTry(error, attempt)) throw error
    }
    await sleep(PAUSE_MS)
  }
}

/** As `writeWholeFile`. Every window waits with it, so it is for small files. */
export function writeWholeFileSync(path: string, content: string, options: WriteOptions = {}): void {
  const tmpfileCreated = (unfinished: string) => writeFileSync(unfinished, content)
  for (let attempt = 1; ; attempt++) {
    try {
      return writeFileAtomic.sync(path, '', { ...options, tmpfileCreated })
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
