import { errorText } from '#contract/error-text'
import { reasonText } from '#contract/reasons'
import { startPatience } from './patience'

/**
 * Sends a request whose failure names the host: a user's network may block just that one. `request` also reads the
 * answer, all within `limitMs`; `stopped` ends it earlier.
 */
export async function reachHost<T>(
  url: string,
  limitMs: number,
  request: (signal: AbortSignal) => Promise<T>,
  stopped?: AbortSignal,
): Promise<T> {
  const { host } = new URL(url)
  const patience = startPatience(limitMs, reasonText("{host} doesn't answer", { host }))
  const wanted = stopped ? AbortSignal.any([stopped, patience.signal]) : patience.signal
  try {
    return await request(wanted)
  } catch (cause) {
    wanted.throwIfAborted()
    throw new Error(reasonText("{host} can't be reached ({cause})", { host, cause: errorText(cause) }), {
      cause,
    })
  } finally {
    patience.end()
  }
}
