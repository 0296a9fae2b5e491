import { renameSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

/** Windows' errors for a move while a virus scanner or an indexer reads the file, or a file in the folder. */
const HELD_OPEN = ['EPERM', 'EACCES', 'EBUSY']
const ATTEMPTS = 20
const PAUSE_MS = 50

export interface MoveOptions {
  /** Checks whether the move is still wanted, and raises if not. It runs in one synchronous step with each try. */
  beforeEachTry?: (() => void) | undefined
  platform?: NodeJS.Platform
  rename?: typeof renameSync
}

/** Moves a file or a folder. On Windows it tries for a second when another program holds it open. */
export async function move(
  from: string,
  to: string,
  { beforeEachTry, platform = process.platform, rename = renameSync }: MoveOptions = {},
): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    beforeEachTry?.()
    try {
      return rename(from, to)
    } catch (error) {
      if (!isWorthAnotherTry(error, attempt, platform)) throw error
    }
    await sleep(PAUSE_MS)
  }
}

/** As `move`, but every window stands still meanwhile. */
export function moveSync(from: string, to: string): void {
  for (let attempt = 1; ; attempt++) {
    try {
      return renameSync(from, to)
    } catch (error) {
      if (!isWorthAnotherTry(error, attempt, process.platform)) throw error
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
  }
}

function isWorthAnotherTry(error: unknown, attempt: number, platform: NodeJS.Platform): boolean {
  const { code = '' } = error as NodeJS.ErrnoException
  return platform === 'win32' && attempt < ATTEMPTS && HELD_OPEN.includes(code)
}
