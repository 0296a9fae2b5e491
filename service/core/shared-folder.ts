import { closeSync, constants, fstatSync, lstatSync, openSync, type Stats } from 'node:fs'

/*
 * On Linux all users of a computer share the temporary folder. Another one may have put a link there under the name of
 * our file, a pipe that would hold us up for ever, or a file that only they can change.
 */

/** Undefined on Windows, and then they change nothing. */
const { O_NOFOLLOW, O_NONBLOCK } = constants

/** Raises for what isn't a file of this user. A new one is its owner's alone. */
export function withOwnFile<Result>(path: string, flags: number, use: (file: number) => Result): Result {
  const file = openSync(path, flags | O_NOFOLLOW | O_NONBLOCK, 0o600)
  try {
    if (!isOwn(fstatSync(file))) throw new Error(`${path} is no file of this user`)
    return use(file)
  } finally {
    closeSync(file)
  }
}

export function hasOwnFile(path: string): boolean {
  const found = lstatSync(path, { throwIfNoEntry: false })
  return found !== undefined && isOwn(found)
}

const isOwn = (found: Stats): boolean =>
  found.isFile() && (process.getuid === undefined || found.uid === process.getuid())
