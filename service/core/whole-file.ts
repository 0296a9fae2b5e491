import {
  closeSync,
  fchmodSync,
  fsyncSync,
  openSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { open, realpath, rename, rm, stat } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'

export interface WriteOptions {
  /** Without one, a file that is there keeps its own. */
  mode?: number
}

export interface LateWriteOptions extends WriteOptions {
  /** Called when all is written and only has to be put into place. What it raises leaves the former file. */
  beforeReplacing?: () => Promise<void>
}

/** Between a file's name and a number: what is being written stands beside it until it is whole. */
export const UNFINISHED_MARK = '.unfinished-'
let lastNumber = 0
const unfinishedName = (path: string) => `${path}${UNFINISHED_MARK}${process.pid}-${++lastNumber}`

/** On Windows virus scanners and indexers hold a file for moments, and it can't be replaced meanwhile. */
const HELD_OPEN = ['EPERM', 'EACCES', 'EBUSY']
const ATTEMPTS = 20
const PAUSE_MS = 50

/** Writes the whole file or leaves the former one: never half of it, also when the process dies or the disk is full. */
export async function writeWholeFile(
  path: string,
  content: string | Uint8Array,
  { mode, beforeReplacing }: LateWriteOptions = {},
): Promise<void> {
  const target = await realpath(path).catch(() => path) // a link stays one
  const unfinished = unfinishedName(target)
  try {
    const former = await stat(target).catch(() => undefined)
    const file = await open(unfinished, 'wx', mode)
    try {
      if (mode === undefined && former) await file.chmod(former.mode)
      await file.writeFile(content)
      await file.sync()
    } finally {
      await file.close()
    }
    await beforeReplacing?.()
    for (let attempt = 1; ; attempt++) {
      try {
        return await rename(unfinished, target)
      } catch (error) {
        if (!isWorthAnotherTry(error, attempt)) throw error
      }
      await sleep(PAUSE_MS)
    }
  } catch (error) {
    await rm(unfinished, { force: true })
    throw error
  }
}

/** As `writeWholeFile`. Every window waits with it, so it is for small files. */
export function writeWholeFileSync(path: string, content: string, { mode }: WriteOptions = {}): void {
  const former = statSync(path, { throwIfNoEntry: false })
  const target = former ? realpathSync(path) : path
  const unfinished = unfinishedName(target)
  try {
    const file = openSync(unfinished, 'wx', mode)
    try {
      if (mode === undefined && former) fchmodSync(file, former.mode)
      writeFileSync(file, content)
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
    for (let attempt = 1; ; attempt++) {
      try {
        return renameSync(unfinished, target)
      } catch (error) {
        if (!isWorthAnotherTry(error, attempt)) throw error
      }
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
    }
  } catch (error) {
    rmSync(unfinished, { force: true })
    throw error
  }
}

function isWorthAnotherTry(error: unknown, attempt: number): boolean {
  const { code = '' } = error as NodeJS.ErrnoException
  return process.platform === 'win32' && attempt < ATTEMPTS && HELD_OPEN.includes(code)
}
