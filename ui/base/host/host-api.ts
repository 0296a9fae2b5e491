/*
 * Lets the page call the service process's HTTP API, with types for each route. `askRoute` and
 * `callRoute` turn a route and its values into a method, path and body; both go through
 * `hostApiFetch`, which sends them over the IPC relay and unpacks either form of the relay's
 * answer. Only if the relay is missing and a developer switch is on does the page call the local
 * address itself. Failures leave as `ApiRequestError`, and each outcome of the relay is recorded
 * as a metric.
 */
import { errorText } from '#contract/error-text'
import type { HostApiRefusal, HostApiRoute, HostApiRoutes } from '#contract/host-api-routes'
import type { HostApiProxyResponse } from '#contract/host-api-relay'
import { ApiRequestError, toApiRequestError } from './api-error'
import { apiRequest } from './api-request'
import { isFlagOn } from './ui-flags'
import { trackUiMetric } from './ui-metrics'

export const HOST_API_ORIGIN = 'http://127.0.0.1:13210'
export const getHostApiOrigin = (): string => HOST_API_ORIGIN

interface HostApiOptions {
  method?: string
  headers?: HeadersInit
  /** JSON, as text. */
  body?: string
}

/** The older form of the service process's answers. */
interface LegacyResponse {
  /**
   * `success` tells whether the relay worked, `ok` whether the HTTP request that it made did.
   */
  success?: boolean
  status?: number
  ok?: boolean
  json?: unknown
  text?: string
  error?: unknown
}

/**
 * Calls the service process's local HTTP API. Resolves with the JSON whatever the HTTP status is:
 * check its `success`.
 */
export async function hostApiFetch<T = unknown>(path: string, options: HostApiOptions = {}): Promise<T> {
  const startedAt = Date.now()
  const method = options.method ?? 'GET'
  const headers = plainHeaders(options.headers)
  const track = (source: string, status: number | undefined) =>
    trackUiMetric('hostapi.fetch', { path, method, source, durationMs: Date.now() - startedAt, status })

  try {
    const response = await apiRequest('hostapi:fetch', { path, method, headers, body: options.body ?? null })
    // Stays inside the `try`, because `readRelayed` throws for a failed relay and that error needs
    // the same conversion and metric.
    return readRelayed(response, track) as T
  } catch (cause) {
    const error = toApiRequestError(cause, { source: 'ipc-proxy', path, method })
    const trackError = (message: string, code: string) =>
      trackUiMetric('hostapi.fetch_error', {
        path,
        method,
        source: 'ipc-proxy',
        durationMs: Date.now() - startedAt,
        message,
        code,
      })
    trackError(error.message, error.code)
    // Any other failure ends here: the request may already have taken effect, and sending it again
    // could do the same thing twice.
    if (!isRelayMissing(error.message)) throw error
    if (!isFlagOn('pendrix:allow-localhost-fallback')) {
      trackError('localhost fallback blocked by policy', 'CHANNEL_UNAVAILABLE')
      throw error
    }
  }
  // The duration still counts from the start of the relay call, so it includes that failed
  // attempt.
  return fetchDirectly<T>(path, { method, headers, body: options.body }, status =>
    track('browser-fallback', status),
  )
}

type Answer<Route extends HostApiRoute> = HostApiRoutes[Route]['answer']

/** What goes along with a call. `at` are the parts of the address for which the route's "*" stand. */
type Sent<Route extends HostApiRoute> = Omit<HostApiRoutes[Route], 'answer'> &
  (Route extends `${string}*${string}*${string}`
    ? { at: [string, string] }
    : Route extends `${string}*${string}`
      ? { at: [string] }
      : unknown)
type Arguments<Route extends HostApiRoute> = keyof Sent<Route> extends never
  ? []
  : object extends Sent<Route>
    ? [Sent<Route>?]
    : [Sent<Route>]

/** For a route whose answer also tells how something has failed: resolves with that, too. */
export function askRoute<Route extends HostApiRoute>(
  route: Route,
  ...sent: Arguments<Route>
): Promise<Answer<Route>> {
  const { path, method, body } = requestOf(route, ...sent)
  return hostApiFetch(path, { method, body })
}

/** Calls a route. A refusal rejects, in the route's own words. */
export async function callRoute<Route extends HostApiRoute>(
  route: Route,
  ...sent: Arguments<Route>
): Promise<Exclude<Answer<Route>, HostApiRefusal>> {
  const { path, method, body } = requestOf(route, ...sent)
  const answer = await hostApiFetch<unknown>(path, { method, body })
  if (typeof answer === 'object' && answer !== null) {
    // An answer without a `success` field, such as an array, is accepted as it is; only an
    // explicit `false` is a refusal.
    if (!('success' in answer) || answer.success !== false)
      return answer as Exclude<Answer<Route>, HostApiRefusal>
  }
  // Also reached by plain text, `null` and an empty answer, which carry no error text and get the
  // general sentence.
  throw toApiRequestError(new Error(errorField(answer) ?? `${method} ${path} gave no answer`), {
    method,
    path,
  })
}

function requestOf(
  route: HostApiRoute,
  sent: { at?: string[]; query?: object; body?: object } = {},
): { method: string; path: string; body: string | undefined } {
  const [method = '', address = ''] = route.split(' ')
  // A copy, because `shift` below empties it and the caller's array must stay whole.
  const parts = [...(sent.at ?? [])]
  // Without the filter an absent value would be sent as the text "undefined". `null`, `false` and
  // 0 are kept and sent as text.
  const given = Object.entries(sent.query ?? {}).filter(([, value]) => value !== undefined)
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString()
  const path = address.replaceAll('*', () => encodeURIComponent(parts.shift() ?? '')) + (query && `?${query}`)
  return { method, path, body: sent.body && JSON.stringify(sent.body) }
}

function plainHeaders(headers: HeadersInit = {}): Record<string, string> {
  // Spreading a `Headers` object would give an empty record, and spreading pairs would give the
  // keys 0, 1 and so on.
  if (headers instanceof Headers || Array.isArray(headers)) return Object.fromEntries(headers)
  return { ...headers }
}

/** The `error` of an answer's JSON, as text. */
function errorField(json: unknown): string | undefined {
  const error = (json as { error?: unknown } | null | undefined)?.error
  // An empty or missing error gives undefined, so that the `??` of the callers moves on to their
  // next text.
  if (!error) return undefined
  return typeof error === 'string' ? error : JSON.stringify(error)
}

const relayError = (error: unknown): Error => {
  const message = typeof error === 'string' ? error : (error as { message?: string } | undefined)?.message
  return new Error(message || 'Host API proxy request failed')
}

function readRelayed(
  response: HostApiProxyResponse | LegacyResponse,
  track: (source: string, status: number | undefined) => void,
): unknown {
  const content = (answer: { status?: number; json?: unknown; text?: string }) =>
    answer.status === 204 ? undefined : (answer.json ?? answer.text)

  // Both forms can have `ok`, so `data` is what marks the newer one. Its HTTP status is not judged
  // here: a 404 resolves with its body.
  if ('data' in response && typeof response.ok === 'boolean') {
    track('ipc-proxy', response.data.status ?? 200)
    return content(response.data)
  }
  // A newer answer that reports failure has neither `data` nor `success` and ends here, with the
  // relay's own reason.
  if (!('success' in response)) throw relayError('error' in response ? response.error : undefined)
  if (response.success !== true) throw relayError(response.error)
  // Unlike the newer form, this one rejects when the HTTP request failed. With no text, { json: {
  // error: 'busy' } } gives "busy"; with only a status of 502 the message is "HTTP 502".
  if (response.ok !== true) {
    throw new Error(response.text ?? errorField(response.json) ?? `HTTP ${response.status ?? 'unknown'}`)
  }
  track('ipc-proxy-legacy', response.status)
  return content(response)
}

/**
 * Must be in lower case: the message is lowered before it is searched, so a capital letter here
 * would never match.
 */
const RELAY_MISSING = [
  'invalid ipc channel: hostapi:fetch',
  "no handler registered for 'hostapi:fetch'",
  'no handler registered for "hostapi:fetch"',
  'no handler registered for hostapi:fetch',
  'window is not defined',
]
const isRelayMissing = (message: string) => RELAY_MISSING.some(text => message.toLowerCase().includes(text))

/** Calls the HTTP API without the relay; only when a developer has allowed it. */
async function fetchDirectly<T>(
  path: string,
  options: { method: string; headers: Record<string, string>; body?: string },
  track: (status: number) => void,
): Promise<T> {
  const details = { source: 'browser-fallback', path, method: options.method }
  try {
    const response = await fetch(HOST_API_ORIGIN + path, {
      ...options,
      headers: { 'Content-Type': 'application/json', ...options.headers },
    })
    // Comes before the status is judged, so failed answers are recorded as well.
    track(response.status)
    // A 204 has no body, and `json()` would reject on it.
    if (response.ok) return (response.status === 204 ? undefined : await response.json()) as T
    // A body that isn't JSON is no failure of its own here; the message then falls back to the
    // status, as in "502 Bad Gateway".
    const reason = errorField(await response.json().catch(() => undefined))
    throw toApiRequestError(new Error(reason ?? `${response.status} ${response.statusText}`), {
      status: response.status,
    })
  } catch (error) {
    // The error thrown a few lines above lands here too and is passed on as it is, to gain the
    // details. Others, such as a failed connection or unreadable JSON, are wrapped first and keep
    // the original as `cause`.
    throw error instanceof ApiRequestError
      ? toApiRequestError(error, details)
      : toApiRequestError(new Error(errorText(error), { cause: error }), details)
  }
}
