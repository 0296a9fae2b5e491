import { renameSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

/** Windows' errors for a move while a virus scanner or an indexer reads the file, or a file in the folder. */
const HELD_OPEN = ['EPERM', 'EACCES', 'EBUSY']
const PATIENCE_MS = 1000
/** The patience for what has just been downloaded, since a scanner takes its time for a large new file. */
export const SCANNER_MS = 20_000
const PAUSE_MS = 50

export interface MoveOptions {
  /** Checks whether the move is still wanted, and raises if not. It runs in one synchronous step with each try. */
  beforeEachTry?: (() => void) | undefined
  /** How long other programs may hold the file open on Windows. */
  patienceMs?: number
  platform?: NodeJS.Platform
  rename?: typeof renameSync
}

/** Moves a file or a folder. On Windows it tries again for a while when another program holds it open. */
export async function move(
  from: string,
  to: string,
  {
    beforeEachTry,
    patienceMs = PATIENCE_MS,
    platform = process.platform,
    rename = renameSync,
  }: MoveOptions = {},
): Promise<void> {
  for (let waited = 0; ;) {
    beforeEachTry?.()
    try {
      return rename(from, to)
    } catch (error) {
      if (!isHeldOpen(error, platform) || waited + PAUSE_MS >= patienceMs) throw error
    }
    // The longer it takes, the less one more moment matters.
    const pause = Math.max(PAUSE_MS, waited / 20)
    await sleep(pause)
    waited += pause
  }
}

/** As `move`, but every window stands still meanwhile. */
export const moveSync = (from: string, to: string): void => patiently(() => renameSync(from, to))

/**
 * Reads or moves a file. On Windows it tries again for a while when another program holds the file open, and every window
 * stands still meanwhile.
 */
export function patiently<T>(work: () => T, platform = process.platform): T {
  for (let waited = 0; ; waited += PAUSE_MS) {
    try {
      return work()
    } catch (error) {
      if (!isHeldOpen(error, platform) || waited + PAUSE_MS >= PATIENCE_MS) throw error
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
  }
}

function isHeldOpen(error: unknown, platform: NodeJS.Platform): boolean {
  return platform === 'win32' && HELD_OPEN.includes((error as NodeJS.ErrnoException).code ?? '')
}
