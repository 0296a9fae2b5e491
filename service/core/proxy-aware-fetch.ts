import { errorText } from '#contract/error-text'
import { app, net, type IncomingMessage } from 'electron'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import type { Agent } from 'undici'
import { answerProxyLogin } from './proxy'

interface FetchOptions {
  /** Goes around the application's proxy settings. */
  preferNodeFetch?: boolean
  /** Called with the target of each redirect before the request goes there; raises to refuse it. */
  onRedirect?: (target: URL) => void
}

interface Call {
  url: URL
  method: string
  headers: Headers
  body: Uint8Array | ReadableStream | null
  signal: AbortSignal | null
}

const MAX_REDIRECTS = 20
const REDIRECTS = [301, 302, 303, 307, 308]
const BODILESS = [204, 205, 304]

/** The only headers that follow a redirect to another origin: others may hold tokens. */
const HEADERS_FOR_ANY_ORIGIN = ['accept', 'accept-language', 'content-type', 'range', 'if-range']

/** Chromium's errors for a request that never reached a server. */
const NO_CONNECTION =
  /ERR_(NAME_|DNS_|ADDRESS_|INTERNET_DISCONNECTED|CONNECTION_(REFUSED|FAILED|TIMED_OUT)|PROXY_|TUNNEL_|SOCKS_|NO_SUPPORTED_PROXIES)/

const LATIN_1 = /^[\t -~\u0080-\u00ff]*$/

const INCOMPLETE_BODY = [
  'err_incomplete_chunked_encoding',
  'err_content_length_mismatch',
  'err_unexpected_content_length',
  'err_connection_closed',
  'err_empty_response',
  'terminated',
]

// Kept from the start, since a sign-in flow may replace the global `fetch` by `proxyAwareFetch`.
const nodeFetch = globalThis.fetch
let patient: Promise<Agent> | undefined
/** Without this agent Node gives up on an answer after 300 s; here the callers set the limits. */
function patientAgent(): Promise<Agent> {
  // undici is loaded with the first request: at the start, the window would wait 100 ms for it.
  patient ??= import('undici').then(undici => new undici.Agent({ headersTimeout: 0, bodyTimeout: 0 }))
  return patient
}

/**
 * Sends a request with the application's proxy settings, and without them when that fails.
 * Requests to this machine never pass a proxy.
 */
export async function proxyAwareFetch(
  input: string | URL | Request,
  init?: RequestInit,
  { preferNodeFetch, onRedirect }: FetchOptions = {},
): Promise<Response> {
  const request = new Request(input, init)
  let call = await callOf(request, input, init)
  for (let redirects = 0; ; redirects++) {
    const response = await send(call, preferNodeFetch === true)
    const location = REDIRECTS.includes(response.status) && response.headers.get('location')
    if (!location || request.redirect === 'manual') return response
    await response.body?.cancel()
    if (request.redirect === 'error') throw new TypeError('Unexpected redirect')
    if (redirects === MAX_REDIRECTS) throw new TypeError('Too many redirects')
    const target = new URL(location, call.url)
    onRedirect?.(target)
    call = redirected(call, response.status, target)
  }
}

function shouldUseNodeFetchForLoopback(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  return ['http:', 'https:'].includes(protocol) && ['127.0.0.1', 'localhost', '[::1]'].includes(hostname)
}

/** Whether the network cut a body short, so that fetching it again is worth a try. */
export function isIncompleteNetworkBodyError(error: unknown): boolean {
  const text = errorText(error).toLowerCase()
  return INCOMPLETE_BODY.some(sign => text.includes(sign))
}

/** Whether the body was compressed on its way. Its announced length and its ranges then count other bytes than ours. */
export function isCompressed({ headers }: Response): boolean {
  const encoding = headers.get('content-encoding')?.trim().toLowerCase()
  return Boolean(encoding) && encoding !== 'identity'
}

async function callOf(request: Request, input: unknown, init: RequestInit = {}): Promise<Call> {
  const { method, headers } = request
  // Not `request.signal`: that copy stops working once the request is garbage-collected, during a long body.
  const signal = init.signal ?? (input instanceof Request ? input.signal : null)
  const isStream = init.body instanceof globalThis.ReadableStream
  const body = isStream ? request.body : request.body && new Uint8Array(await request.arrayBuffer())
  return { url: new URL(request.url), method, headers, body: body as Call['body'], signal }
}

function redirected(call: Call, status: number, target: URL): Call {
  const headers = new Headers(call.headers)
  if (target.origin !== call.url.origin) {
    for (const name of call.headers.keys()) if (!HEADERS_FOR_ANY_ORIGIN.includes(name)) headers.delete(name)
  }
  const becomesGet = (status === 303 && call.method !== 'HEAD') || (status < 303 && call.method === 'POST')
  if (!becomesGet) return { ...call, url: target, headers }
  headers.delete('content-type')
  return { ...call, url: target, headers, method: 'GET', body: null }
}

async function send(call: Call, direct: boolean): Promise<Response> {
  // Electron's `net` works only once the application is ready.
  const throughSession = !direct && app.isReady() && !shouldUseNodeFetchForLoopback(call.url.href)
  if (!throughSession) return await sendDirectly(call)
  try {
    return await sendThroughSession(call)
  } catch (error) {
    if (!maySendAgain(call, error)) throw error
    return await sendDirectly(call)
  }
}

/** A request that changes data must not arrive twice because its answer was lost. */
function maySendAgain({ method, body, signal }: Call, error: unknown): boolean {
  if (signal?.aborted || body instanceof globalThis.ReadableStream) return false
  return ['GET', 'HEAD'].includes(method) || NO_CONNECTION.test(String(error))
}

async function sendDirectly({ url, ...call }: Call): Promise<Response> {
  const init = { ...call, redirect: 'manual', duplex: 'half', dispatcher: await patientAgent() }
  return await nodeFetch(url, init as unknown as RequestInit)
}

async function sendThroughSession({ url, method, headers, body, signal }: Call): Promise<Response> {
  signal?.throwIfAborted()
  const request = net.request({
    url: url.href,
    method,
    headers: Object.fromEntries(headers),
    redirect: 'manual',
    // No answer comes from the disk cache, and recordings don't fill it.
    cache: 'no-store',
  })
  return await new Promise((resolve, reject) => {
    let answer: Readable | undefined
    const abort = () => {
      reject(signal?.reason)
      answer?.destroy(signal?.reason)
      request.abort()
    }
    const release = () => signal?.removeEventListener('abort', abort)
    signal?.addEventListener('abort', abort)
    request.on('error', error => {
      release()
      reject(error)
    })
    let loginAttempts = 0
    request.on('login', (asking, answer) => void answerProxyLogin(asking, ++loginAttempts === 1, answer))
    // The redirect isn't followed here: `proxyAwareFetch` sends a new request to its target, with fewer headers.
    request.on('redirect', (status, _method, location) => {
      release()
      resolve(new Response(null, { status, headers: { location } }))
    })
    request.on('response', incoming => {
      answer = incoming as unknown as Readable
      answer.once('close', () => {
        release()
        if (!answer?.readableEnded) request.abort()
      })
      try {
        resolve(responseOf(incoming, answer))
      } catch (error) {
        reject(error) // for example for a status above 599
        answer.destroy()
      }
    })
    if (!body) request.end()
    else if (body instanceof Uint8Array) request.end(Buffer.from(body))
    else pipeline(Readable.fromWeb(body), request as unknown as NodeJS.WritableStream).catch(reject)
  })
}

/** Electron decodes headers as UTF-8, but a `Response` takes one character for each byte, and raises otherwise. */
function responseOf({ statusCode, statusMessage, headers }: IncomingMessage, body: Readable): Response {
  const values = Object.entries(headers).flatMap(([name, value]) =>
    [value].flat().map((one): [string, string] => [name, Buffer.from(one).toString('latin1')]),
  )
  const bodiless = BODILESS.includes(statusCode)
  if (bodiless) body.on('error', () => undefined).resume()
  return new Response(bodiless ? null : webStreamOf(body), {
    status: statusCode,
    statusText: LATIN_1.test(statusMessage) ? statusMessage : '',
    headers: values,
  })
}

/** Used because `Readable.toWeb` raises when a piece is on its way while the reader cancels. */
function webStreamOf(body: Readable): globalThis.ReadableStream<Uint8Array<ArrayBuffer>> {
  const pieces = body[Symbol.asyncIterator]() as AsyncIterator<Uint8Array<ArrayBuffer>, undefined>
  return new globalThis.ReadableStream({
    async pull(controller) {
      const { done, value } = await pieces.next()
      if (done) controller.close()
      else controller.enqueue(value)
    },
    cancel: () => void body.destroy(),
  })
}
