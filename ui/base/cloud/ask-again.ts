import { pause } from '../pause'
import { isNetworkFailure } from './request-failures'

/** Short, since most broken connections are back a moment later. */
const FIRST_PAUSE_MS = 600
const LONGEST_PAUSE_MS = 5000

/**
 * Repeats a request while the connection fails, until `wanted` is aborted or the `tries` are used up. Other errors
 * are thrown at once. Only for requests that do no harm when they reach the cloud twice.
 */
export async function askUntilAnswered<T>(
  ask: () => Promise<T>,
  wanted: AbortSignal | undefined,
  { tries = Infinity, isLost = isNetworkFailure, longestPauseMs = LONGEST_PAUSE_MS } = {},
): Promise<T> {
  for (let failures = 1; ; failures++) {
    try {
      return await ask()
    } catch (error) {
      if (wanted?.aborted || failures >= tries || !isLost(error)) throw error
    }
    await pause(Math.min(FIRST_PAUSE_MS * 2 ** (failures - 1), longestPauseMs), wanted)
  }
}
