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
  /** The file's permissions; without them, an existing file keeps its own. */
  mode?: number
}

export interface LateWriteOptions extends WriteOptions {
  /** Called right before the new content is put into place. If it raises, the former file stays. */
  beforeReplacing?: () => void
}

/** New content is written to a file beside the former one; its name is the former's, this mark and a number. */
export const UNFINISHED_MARK = '.unfinished-'
let lastNumber = 0
const unfinishedName = (path: string) => `${path}${UNFINISHED_MARK}${process.pid}-${++lastNumber}`

/** Writes the whole file or leaves the former one, even when the process dies meanwhile or the disk is full. */
export async function writeWholeFile(
  path: string,
  content: string | Uint8Array,
  { mode, beforeReplacing }: LateWriteOptions = {},
): Promise<void> {
  const target = await realpath(path).catch(() => path) // a link stays a link
  const unfinished = unfinishedName(target)
  try {
    const former = await stat(target).catch(() => undefined)
    const file = await open(unfinished, 'wx', mode ?? former?.mode)
    try {
      if (mode === undefined && former) await file.chmod(former.mode)
      await file.writeFile(content)
      await file.sync()
    } finally {
      await file.close()
    }
    await move(unfinished, target, { beforeEachTry: beforeReplacing })
  } catch (error) {
    await rm(unfinished, { force: true })
    throw error
  }
}

/** As `writeWholeFile`, but every window stands still meanwhile: only for small files. */
export function writeWholeFileSync(path: string, content: string, { mode }: WriteOptions = {}): void {
  const former = statSync(path, { throwIfNoEntry: false })
  const target = former ? realpathSync(path) : path
  const unfinished = unfinishedName(target)
  try {
    const file = openSync(unfinished, 'wx', mode ?? former?.mode)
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
