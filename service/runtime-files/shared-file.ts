import { linkSync, readFileSync, rmSync, statSync } from 'node:fs'
import { readFile, realpath, rm, stat } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import { reasonText } from '#contract/reasons'
import { prepareFolder } from '../core/json-file'
import { isNoFile, statFile } from '../core/stat-file'
import { UNFINISHED_MARK, writeWholeFile } from '../core/whole-file'

/*
 * The agent runtime's files have three writers: the runtime, the user's editor and this application. The other two
 * don't know our lock. They write a file in place, where it is empty at first, or put a new one there.
 */

/** An empty or half-written file that stays so for this time is meant to be so. */
const REST_MS = 200

/** Between two looks at a file that another program may be writing. */
const PAUSE_MS = 5

/** A program that never stops writing holds up a change no longer than this. */
const PATIENCE_MS = 10_000

const OWNER_MAY_WRITE = 0o200

/** A file that is there and that we can't or mustn't change: unreadable, no valid document, or read-only. */
export class ClosedFileError extends Error {}

/** A file that can be read and holds no valid document. */
export class BrokenFileError extends ClosedFileError {}

/** Another program has written the file since we read it. */
class OutdatedError extends Error {}

/** The file's bytes; undefined when there is no file. One that doesn't look whole is read again while it changes. */
export async function readSharedFile(path: string, looksWhole = isFilled): Promise<Buffer | undefined> {
  try {
    await statFile(path)
    for (const begun = Date.now(); ; await sleep(PAUSE_MS)) {
      const found = await readFile(path)
      if (looksWhole(found)) return found
      const { mtimeMs } = await stat(path)
      const hasRested = [begun, mtimeMs].every(since => Math.abs(Date.now() - since) > REST_MS)
      if (hasRested || Date.now() - begun > PATIENCE_MS) return found
    }
  } catch (cause) {
    if (isNoFile(cause, path)) return undefined
    throw new ClosedFileError(
      reasonText("{path} can't be read: {reason}", { path, reason: errorText(cause) }),
      { cause },
    )
  }
}

/**
 * The one way to change a shared file. `change` is given the file's bytes, undefined when there is no file, and answers
 * the new ones; undefined or the same bytes leave the file alone. When another program has written the file meanwhile,
 * `change` is called again with what stands there now.
 */
export async function changeSharedFile(
  path: string,
  change: (found: Buffer | undefined) => Buffer | undefined | Promise<Buffer | undefined>,
  looksWhole = isFilled,
): Promise<'written' | 'unchanged' | 'missing'> {
  for (const begun = Date.now(); Date.now() - begun < PATIENCE_MS;) {
    const found = await readSharedFile(path, looksWhole)
    const content = await change(found)
    if (!content) return found ? 'unchanged' : 'missing'
    if (found?.equals(content)) return 'unchanged'
    if (isReadOnly(path)) throw new ClosedFileError(reasonText('{path} is read-only', { path }))
    prepareFolder(path)
    try {
      await replace(path, found, content, looksWhole)
      return 'written'
    } catch (error) {
      if (!(error instanceof OutdatedError)) throw error
    }
  }
  throw new ClosedFileError(reasonText('{path} is written by another program all the time', { path }))
}

/**
 * Another program may write in the very moment in which the file is replaced, and then writes into the former file.
 * That one therefore keeps a second name for a moment, and is put back if it has been changed.
 */
async function replace(
  path: string,
  found: Buffer | undefined,
  content: Buffer,
  looksWhole: typeof isFilled,
): Promise<void> {
  const target = await realpath(path).catch(() => path)
  const replaced = `${target}${UNFINISHED_MARK}replaced`
  try {
    await writeWholeFile(target, content, {
      beforeReplacing() {
        throwIfOutdated(target, found)
        if (found) nameTwice(target, replaced)
      },
      // These files hold secrets, so a new one is its owner's alone.
      ...(!found && { mode: 0o600 }),
    })
    if (!found) return
    await sleep(PAUSE_MS)
    const late = await readSharedFile(replaced, bytes => found.equals(bytes) || looksWhole(bytes))
    if (!late || found.equals(late)) return
    await writeWholeFile(target, late, { beforeReplacing: () => throwIfOutdated(target, content) })
    throw new OutdatedError()
  } finally {
    await rm(replaced, { force: true })
  }
}

function throwIfOutdated(path: string, expected: Buffer | undefined): void {
  let present: Buffer | undefined
  try {
    present = readFileSync(path)
  } catch (error) {
    if (!isMissing(error)) throw error
  }
  if (expected ? !present?.equals(expected) : present) throw new OutdatedError()
}

function nameTwice(path: string, secondName: string): void {
  rmSync(secondName, { force: true })
  try {
    linkSync(path, secondName)
  } catch (error) {
    // Another program was just replacing the file. All other errors: this file system knows no second names.
    if (isMissing(error)) throw new OutdatedError()
  }
}

/** Whether somebody has made the file read-only, on purpose. Its mode tells, since root may write every file. */
function isReadOnly(path: string): boolean {
  const found = statSync(path, { throwIfNoEntry: false })
  return found !== undefined && (found.mode & OWNER_MAY_WRITE) === 0
}

const isFilled = (bytes: Buffer): boolean => bytes.length > 0

const isMissing = (error: unknown): boolean => (error as NodeJS.ErrnoException).code === 'ENOENT'
