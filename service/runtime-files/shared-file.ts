import { readFileSync, statSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import { prepareFolder } from '../core/json-file'
import { writeWholeFile } from '../core/whole-file'

/*
 * The agent runtime's files have three writers: the runtime, the user's editor and this application. The other two
 * don't know our lock, and write a file in place.
 */

/** An empty or half-written file may be whole a moment later. */
const REREAD_DELAY_MS = 200

const OWNER_MAY_WRITE = 0o200

/** A file that is there and that we can't or mustn't change: unreadable, no valid document, or read-only. */
export class ClosedFileError extends Error {}

/** Another program has written the file since we read it. */
class OutdatedError extends Error {}

/** The file's bytes; undefined when there is no file. One that doesn't look whole is read a second time. */
export async function readSharedFile(
  path: string,
  looksWhole: (bytes: Buffer) => boolean = bytes => bytes.length > 0,
): Promise<Buffer | undefined> {
  const read = () => readFile(path).catch(whenMissing)
  try {
    const found = await read()
    if (!found || looksWhole(found)) return found
    await sleep(REREAD_DELAY_MS)
    return await read()
  } catch (cause) {
    throw new ClosedFileError(`${path} can't be read: ${errorText(cause)}`, { cause })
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
  looksWhole?: (bytes: Buffer) => boolean,
): Promise<'written' | 'unchanged' | 'missing'> {
  for (;;) {
    const found = await readSharedFile(path, looksWhole)
    const content = await change(found)
    if (!content) return found ? 'unchanged' : 'missing'
    if (found?.equals(content)) return 'unchanged'
    if (isReadOnly(path)) throw new ClosedFileError(`${path} is read-only`)
    prepareFolder(path)
    try {
      // These files hold secrets, so a new one is its owner's alone.
      await writeWholeFile(path, content, {
        beforeReplacing: () => throwIfOutdated(path, found),
        ...(!found && { mode: 0o600 }),
      })
      return 'written'
    } catch (error) {
      if (!(error instanceof OutdatedError)) throw error
    }
  }
}

/** Compares the bytes, since a program that writes often can do so twice within the smallest step of a file's time. */
function throwIfOutdated(path: string, found: Buffer | undefined): void {
  let present: Buffer | undefined
  try {
    present = readFileSync(path)
  } catch (error) {
    whenMissing(error as NodeJS.ErrnoException)
  }
  if (found ? !present?.equals(found) : present) throw new OutdatedError()
}

/** Somebody did that on purpose. The mode tells it, since root is allowed to write every file. */
function isReadOnly(path: string): boolean {
  const found = statSync(path, { throwIfNoEntry: false })
  return found !== undefined && (found.mode & OWNER_MAY_WRITE) === 0
}

function whenMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT') throw error
}
