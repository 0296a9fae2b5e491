import { appendFileSync, constants } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { withOwnFile } from './shared-folder'

/** Has a line for each milestone, crash and quit step, also before the logger exists and while the process dies. */
export const MAIN_CRASH_LOG = join(tmpdir(), 'ternwick-main-crash.log')

const { O_WRONLY, O_APPEND, O_CREAT } = constants

/** Writes a moment later, so that the application's start doesn't wait for the disk. */
export function writeMainCrashLog(message: string): void {
  setImmediate(writeLine, lineOf(message))
}

/** Writes at once, for when the process may end before anything asynchronous runs. */
export function writeMainCrashLogSync(message: string): void {
  writeLine(lineOf(message))
}

const lineOf = (message: string) => `${new Date().toISOString()} ${message}\n`

function writeLine(line: string): void {
  try {
    withOwnFile(MAIN_CRASH_LOG, O_WRONLY | O_APPEND | O_CREAT, file => appendFileSync(file, line))
  } catch {
    // A crash log that can't be written has nowhere to say so.
  }
}
