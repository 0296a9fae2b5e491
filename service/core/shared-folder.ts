import { closeSync, constants, fstatSync, lstatSync, openSync, type Stats } from 'node:fs'
import { dirname } from 'node:path'

/*
 * On Linux all users of a computer share the temporary folder. Under the name of our file, another user may have put a
 * link there, a pipe that would hold us up for ever, or a file that only they can change.
 */

/** Windows doesn't have these flags: there they are undefined and change nothing. */
const { O_NOFOLLOW, O_NONBLOCK } = constants

/** Opens a file of this user, and raises when it is anything else. Only the user can read a file that is new. */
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

/** Whether the file lies in a folder of this user, where nobody else can exchange it. */
export function hasOwnFileInOwnFolder(path: string): boolean {
  const folder = lstatSync(dirname(path), { throwIfNoEntry: false })
  return folder !== undefined && folder.isDirectory() && isOfUser(folder) && hasOwnFile(path)
}

const isOwn = (found: Stats): boolean => found.isFile() && isOfUser(found)
const isOfUser = ({ uid }: Stats): boolean => process.getuid === undefined || uid === process.getuid()
