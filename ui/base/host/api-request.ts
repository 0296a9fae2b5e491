/*
 * Carries a request from the page to the service process over the first transport that succeeds.
 * The overloads only add types; the work happens in a loop that walks the transport order of the
 * channel, benches a transport that failed and tries the next one. IPC ends the walk: when it
 * fails, its error is converted and thrown at once. One request id joins the log lines and metrics
 * of all attempts.
 */
import type { AskedChannel, Reply, Requests } from '#contract/channels'
import { errorText } from '#contract/error-text'
import { toApiRequestError } from './api-error'
import { invokeIpcChannel } from './ipc-transport'
import { benchTransport, transportInvoker, transportOrder, type TransportName } from './transport-policy'
import { isFlagOn } from './ui-flags'
import { trackUiMetric } from './ui-metrics'

/** Requests that are faster than this and succeed at the first attempt aren't recorded. */
const SLOW_REQUEST_MS = 800

/** Operations that exist only in the common envelope (`app:request`), not as channels of their own. */
interface EnvelopeRequests {
  'power:setKeepAwake': (enabled: boolean) => { enabled: boolean }
}

/** Asks the service process for something. Every failure is an `ApiRequestError`. */
export function apiRequest<C extends keyof EnvelopeRequests>(
  channel: C,
  ...args: Parameters<EnvelopeRequests[C]>
): Promise<ReturnType<EnvelopeRequests[C]>>
export function apiRequest<C extends AskedChannel>(
  channel: C,
  ...args: Parameters<Requests[C]>
): Promise<Reply<C>>
/**
 * Callers can't see this signature, only the two overloads above, so the loose types stay inside.
 */
export function apiRequest(channel: string, ...args: unknown[]): Promise<unknown> {
  return requestWithTransportFallback(channel, args)
}

/**
 * Lets the loop tell a transport without an invoker from one that was tried and failed; the metric
 * then says 'unsupported' instead of 'error'.
 */
class TransportUnsupportedError extends Error {
  constructor(readonly transport: TransportName) {
    super(`${transport.toUpperCase()} transport invoker is not registered`)
  }
}

async function invokeOver(transport: TransportName, channel: string, args: unknown[]): Promise<unknown> {
  // IPC needs no registered invoker, so it can't fail as unsupported.
  if (transport === 'ipc') return invokeIpcChannel(channel, args)
  const invoke = transportInvoker(transport)
  if (!invoke) throw new TransportUnsupportedError(transport)
  return invoke(channel, args)
}

async function requestWithTransportFallback(channel: string, args: unknown[]): Promise<unknown> {
  const requestId = crypto.randomUUID()
  const order = transportOrder(channel)
  let lastError: unknown
  for (const [index, transport] of order.entries()) {
    const attempt = index + 1
    const startedAt = Date.now()
    // A function, because the duration has to be read when the attempt ends. It covers this
    // attempt alone, not the earlier ones.
    const describe = () => ({ requestId, channel, transport, attempt, durationMs: Date.now() - startedAt })
    try {
      const result = await invokeOver(transport, channel, args)
      const done = describe()
      logAttempt(done)
      // A first attempt of 120 ms leaves no metric; one of 800 ms does, and so does a second
      // attempt of 120 ms, with `fallbackUsed` true.
      if (done.durationMs >= SLOW_REQUEST_MS || attempt > 1)
        trackUiMetric('api.request', { ...done, fallbackUsed: attempt > 1 })
      return result
    } catch (error) {
      const failed = describe()
      logAttempt(failed, error)
      trackUiMetric('api.request_error', { ...failed, message: errorText(error) })
      if (transport === 'ipc') throw toApiRequestError(error, failed)
      lastError = error
      // Comes before the next attempt, so the policy knows of the failure even if a later
      // transport succeeds.
      benchTransport(transport)
      trackUiMetric('api.transport_fallback', {
        requestId,
        channel,
        from: transport,
        reason: error instanceof TransportUnsupportedError ? 'unsupported' : 'error',
        nextAttempt: attempt + 1,
      })
    }
  }
  // Reached only when the order held no 'ipc' entry, since a failure there has already thrown.
  const attempts = order.length
  trackUiMetric('api.request_failed', { requestId, channel, attempts, message: errorText(lastError) })
  throw toApiRequestError(lastError, { requestId, channel, transport: 'ipc', attempt: attempts })
}

function logAttempt(
  attempt: {
    requestId: string
    channel: string
    transport: TransportName
    attempt: number
    durationMs: number
  },
  error?: unknown,
): void {
  if (!isFlagOn('pendrix:api-log')) return
  const line = `[api-client] id=${attempt.requestId} channel=${attempt.channel} transport=${attempt.transport} attempt=${attempt.attempt} durationMs=${attempt.durationMs}`
  if (error === undefined) console.info(`${line} result=ok`)
  else console.warn(`${line} result=error`, error)
}
