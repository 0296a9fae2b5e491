import { errorText } from '#contract/error-text'
import type { TokenUsageEntry } from '#contract/token-usage'
import { IS_WINDOWS } from '../../base/chrome/platform'
import { pause } from '../../base/pause'
import { callRoute } from '../../base/host/host-api'
import { trackUiMetric } from '../../base/host/ui-metrics'

/** A gateway that has just started needs a while until its files are complete. */
const USAGE_FETCH_ATTEMPTS = IS_WINDOWS ? 10 : 6
const USAGE_RETRY_DELAY_MS = 1500

let generation = 0

/** Leaves out what the models wrote, by far the largest part: that is loaded when somebody wants to read it. */
const askForUsage = () => callRoute('GET /api/usage/recent-token-history', { query: { content: false } })

/**
 * Gives the history to `onAnswer`. After an empty one it asks again, and gives that answer too. Rejects when the last
 * attempt fails, and when the signal aborts.
 */
export async function loadTokenUsageHistory(
  restartMarker: string,
  onAnswer: (entries: TokenUsageEntry[]) => void,
  signal: AbortSignal,
  ask = askForUsage,
  delayMs = USAGE_RETRY_DELAY_MS,
): Promise<void> {
  const run = { generation: ++generation, restartMarker }
  const track = (event: string, details: object = {}) =>
    trackUiMetric(`models.token_usage_fetch_${event}`, { ...run, ...details })

  track('started')
  for (let attempt = 1; ; attempt++) {
    track('attempt', { attempt })
    const answer = await ask().catch((error: unknown) => new Error(errorText(error)))
    signal.throwIfAborted()
    const failed = answer instanceof Error
    if (failed) {
      track('failed_attempt', { attempt, message: answer.message })
    } else {
      track('succeeded', { attempt, records: answer.length })
      onAnswer(answer)
      if (answer.length > 0) return
    }
    const reason = failed ? 'error' : 'empty'
    if (attempt === USAGE_FETCH_ATTEMPTS) {
      track('exhausted', { attempt, reason })
      if (failed) throw answer
      return
    }
    track('retry_scheduled', { attempt, reason })
    await pause(delayMs, signal)
  }
}
