import { appendFileSync, constants } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { withOwnFile } from './shared-folder'

/** One line for each milestone, crash and quit step: written before the logger exists and while we die. */
export const MAIN_CRASH_LOG = join(tmpdir(), 'ternwick-main-crash.log')

const { O_WRONLY, O_APPEND, O_CREAT } = constants

/** When a milestone is told, the start has better things to do than to wait for the disk. */
export function writeMainCrashLog(message: string): void {
  setImmediate(writeLine, lineOf(message))
}

/** For the moments after which nothing asynchronous runs any more. */
export function writeMainCrashLogSync(message: string): void {
  writeLine(lineOf(message))
}

const lineOf = (message: string) => `${new Date().toISOString()} ${message}\n`

function writeLine(line: string): void {
  try {
    withOwnFile(MAIN_CRASH_LOG, O_WRONLY | O_APPEND | O_CREAT, file => appendFileSync(file, line))
  } catch {
    // The last resort has no other place to report to.
  }
}
