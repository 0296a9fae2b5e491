import { pause } from './pause'

const FIRST_PAUSE_MS = 100
const LONGEST_PAUSE_MS = 5000

/**
 * Loads something of which the page has a `copy`. If the copy changes meanwhile, the answer may lack the change, and is
 * asked for again. Each pause is longer than the one before: an event may follow every request and change the copy.
 */
export async function loadLatest<Answer>(
  copy: () => unknown,
  load: () => Promise<Answer>,
  wanted?: AbortSignal,
): Promise<Answer> {
  for (let pauseMs = FIRST_PAUSE_MS; ; pauseMs = Math.min(pauseMs * 2, LONGEST_PAUSE_MS)) {
    const before = copy()
    const answer = await load()
    if (copy() === before) return answer
    await pause(pauseMs, wanted)
  }
}
