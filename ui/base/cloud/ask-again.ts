import { pause } from '../pause'
import { isNetworkFailure } from './request-failures'

/** Most breaks of a connection are over a moment later. */
const FIRST_PAUSE_MS = 600
const LONGEST_PAUSE_MS = 5000

/**
 * Asks again as long as the connection fails, until nobody wants the answer any more. A refusal is an answer.
 * Only for what may be asked twice.
 */
export async function askUntilAnswered<T>(
  ask: () => Promise<T>,
  wanted: AbortSignal | undefined,
  { tries = Infinity, isLost = isNetworkFailure } = {},
): Promise<T> {
  for (let failures = 1; ; failures++) {
    try {
      return await ask()
    } catch (error) {
      if (wanted?.aborted || failures >= tries || !isLost(error)) throw error
    }
    await pause(Math.min(FIRST_PAUSE_MS * 2 ** (failures - 1), LONGEST_PAUSE_MS), wanted)
  }
}
