import {
  closeSync,
  fchmodSync,
  fsyncSync,
  openSync,
  realpathSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { open, realpath, rm, stat } from 'node:fs/promises'
import { move, moveSync } from './move'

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
    await move(unfinished, target)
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
    moveSync(unfinished, target)
  } catch (error) {
    rmSync(unfinished, { force: true })
    throw error
  }
}
