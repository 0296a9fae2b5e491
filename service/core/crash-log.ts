import { appendFile, appendFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** One line for each milestone, crash and quit step: written before the logger exists and while we die. */
export const MAIN_CRASH_LOG = join(tmpdir(), 'ternwick-main-crash.log')

export function writeMainCrashLog(message: string): void {
  appendFile(MAIN_CRASH_LOG, crashLogLine(message), () => {})
}

/** For the moments after which nothing asynchronous runs any more. */
export function writeMainCrashLogSync(message: string): void {
  try {
    appendFileSync(MAIN_CRASH_LOG, crashLogLine(message))
  } catch {
    // The last resort has no other place to report to.
  }
}

function crashLogLine(message: string): string {
  return `${new Date().toISOString()} ${message}\n`
}
