import { constants } from 'node:buffer'
import { isBlockedHostname } from './blocked-hostname'
import { isJsonObject, type JsonObject } from './json-object'
import { logger } from './logger'
import { isIncompleteNetworkBodyError, proxyAwareFetch } from './proxy-aware-fetch'

/** The cloud's answer, whatever its status. */
export interface CloudAnswer {
  /** Whether the status is from 200 to 299. */
  ok: boolean
  status: number
  headers: Record<string, string>
  /** A `Buffer` when the page asked for a binary response. */
  body: string | Buffer
}

/** Raised for a request that isn't relayed. The page is told why; the log needn't be. */
export class RelayRefusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message)
  }
}

const LARGE_BODY_BYTES = 1_000_000
/** Base64 is a third longer than the bytes, and the page takes the whole reply as one text. */
const MAX_BINARY_BYTES = Math.floor((constants.MAX_STRING_LENGTH - 65_536) * 0.75)

/** Sends a page's request to the cloud, which the page may not reach itself. */
export async function relayToCloud(request: unknown, signal?: AbortSignal): Promise<CloudAnswer> {
  const { url, headers, fields } = readRelayRequest(request)
  const limits = [signal, timeLimitOf(fields)].filter(limit => limit !== undefined)
  const call = { url, init: { ...requestInit(headers, fields), signal: AbortSignal.any(limits) } }
  return fields['binaryResponse'] === true ? await fetchBytes(call) : await fetchText(call)
}

/** Reads the address and the headers, which every request for a relay has; `fields` holds the rest. */
export function readRelayRequest(request: unknown): {
  url: URL
  headers: Record<string, string>
  fields: JsonObject
} {
  const fields = isJsonObject(request) ? request : {}
  const text = typeof fields['url'] === 'string' ? fields['url'].trim() : ''
  if (text === '') throw new RelayRefusal(400, 'Missing url')
  if (!URL.canParse(text)) throw new RelayRefusal(400, 'Invalid url')
  const url = new URL(text)
  refusePrivateHost(url)
  // The relay may encode the body anew, which changes its length.
  const headers = Object.entries(isJsonObject(fields['headers']) ? fields['headers'] : {})
    .filter(([name]) => name !== 'content-length' && name !== 'Content-Length')
    .map(([name, value]) => [name, String(value)])
  return { url, headers: Object.fromEntries(headers) as Record<string, string>, fields }
}

/** Sends a request, and holds redirects to the same rules as the first address. */
export async function fetchFromCloud(
  url: URL,
  init: RequestInit,
  preferNodeFetch = false,
): Promise<Response> {
  return await proxyAwareFetch(url, init, { preferNodeFetch, onRedirect: refusePrivateHost })
}

function refusePrivateHost(url: URL): void {
  if (!['http:', 'https:'].includes(url.protocol)) {
    throw new RelayRefusal(400, 'Only http/https are allowed')
  }
  if (isBlockedHostname(url.hostname)) throw new RelayRefusal(403, 'Blocked hostname')
}

interface Call {
  url: URL
  init: RequestInit & { method: string }
}

async function fetchText({ url, init }: Call): Promise<CloudAnswer> {
  const started = performance.now()
  const response = await fetchFromCloud(url, init)
  const elapsedMs = elapsedSince(started)
  const body = await response.text()
  const path = url.pathname
  if (path.includes('/recordings/') && path.includes('/download')) {
    logger.warn('[meeting-download] http-proxy 录音下载未走 binaryResponse', {
      path,
      httpStatus: response.status,
      bodyChars: body.length,
      elapsedMs,
    })
  }
  return answerOf(response, body)
}

async function fetchBytes({ url, init }: Call): Promise<CloudAnswer> {
  const started = performance.now()
  const path = url.pathname
  let usedDirectFetch = false
  let response = await fetchFromCloud(url, init)
  let bytes: Buffer
  try {
    bytes = await readBytes(response)
  } catch (error) {
    // A request that changes data isn't sent again: it could change the data twice.
    if (!isIncompleteNetworkBodyError(error) || !['GET', 'HEAD'].includes(init.method)) throw error
    logger.warn('[meeting-download] The body was cut short and is fetched again directly', {
      path,
      error: String(error),
    })
    usedDirectFetch = true
    response = await fetchFromCloud(url, init, true)
    bytes = await readBytes(response)
  }
  if (path.includes('/download') || bytes.length === 0 || bytes.length > LARGE_BODY_BYTES) {
    logger.info('[meeting-download] http-proxy 二进制回包', {
      path,
      httpStatus: response.status,
      ok: response.ok,
      usedDirectFetch,
      contentType: response.headers.get('content-type') ?? '',
      contentLengthHeader: response.headers.get('content-length') ?? '',
      contentRange: response.headers.get('content-range') ?? '',
      bufBytes: bytes.length,
      base64Chars: Math.ceil((bytes.length * 4) / 3),
      magicHex: bytes.toString('hex', 0, 4),
      elapsedMs: elapsedSince(started),
    })
  }
  return answerOf(response, bytes)
}

async function readBytes(response: Response): Promise<Buffer> {
  const announced = Number(response.headers.get('content-length'))
  if (announced > MAX_BINARY_BYTES) {
    await response.body?.cancel()
    throw tooLarge(announced)
  }
  const bytes = Buffer.from(await response.arrayBuffer())
  if (bytes.length > MAX_BINARY_BYTES) throw tooLarge(bytes.length)
  return bytes
}

const tooLarge = (bytes: number) =>
  new Error(`The answer of ${bytes} bytes is too large for one reply: at most ${MAX_BINARY_BYTES} bytes`)

const elapsedSince = (started: number) => Math.round(performance.now() - started)

function answerOf({ ok, status, headers }: Response, body: string | Buffer): CloudAnswer {
  return { ok, status, headers: Object.fromEntries(headers), body }
}

/** The page's own time limit: after it nobody waits for the answer. */
function timeLimitOf({ timeoutMs }: JsonObject): AbortSignal | undefined {
  return typeof timeoutMs === 'number' && timeoutMs > 0 ? AbortSignal.timeout(timeoutMs) : undefined
}

function requestInit(headers: Record<string, string>, fields: JsonObject): RequestInit & { method: string } {
  const { body, bodyEncoding } = fields
  const method = typeof fields['method'] === 'string' ? fields['method'].toUpperCase() || 'GET' : 'GET'
  if (body == null || method === 'GET' || method === 'HEAD') return { method, headers }
  // The body always goes as bytes: to a text the HTTP client would add a content type of its own.
  if (typeof body === 'string') {
    return { method, headers, body: Buffer.from(body, bodyEncoding === 'base64' ? 'base64' : 'utf8') }
  }
  const hasType = 'Content-Type' in headers || 'content-type' in headers
  return {
    method,
    headers: hasType ? headers : { ...headers, 'Content-Type': 'application/json' },
    body: Buffer.from(JSON.stringify(body)),
  }
}
