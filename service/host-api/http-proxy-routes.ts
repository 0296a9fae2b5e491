import { constants } from 'node:buffer'
import type { ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { isIncompleteNetworkBodyError } from '../core/proxy-aware-fetch'
import { logger } from '../core/logger'
import { fetchUpstream, readRelayRequest, RelayRefusal, sendFailure, type RelayRequest } from './cloud-relay'
import { sendJson, setCorsHeaders } from './json-http'
import type { RouteHandler } from './route-handler'

const LARGE_BODY_BYTES = 1_000_000
/** A multiple of three, so that the pieces' Base64 texts join without padding between them. */
const PIECE_BYTES = 3 * 256 * 1024
/** Base64 is a third longer than the bytes, and the page takes the whole reply as one text. */
const MAX_BINARY_BYTES = Math.floor((constants.MAX_STRING_LENGTH - 65_536) * 0.75)

/** The fields of the reply, but for the body. */
interface Head {
  success: true
  /** Whether the upstream answered with a status from 200 to 299. */
  ok: boolean
  status: number
  headers: Record<string, string>
}

/** One request to the cloud on a page's behalf, answered by one record that holds the whole body. */
export const handleHttpProxyRoutes: RouteHandler = async (request, response, address) => {
  if (address.pathname !== '/api/http-proxy') return false
  try {
    const call = await readRelayRequest(request)
    if (call.fields['binaryResponse'] === true) {
      const { head, bytes } = await relayBytes(call)
      await sendBytes(response, head, bytes)
    } else {
      sendJson(response, 200, await relayText(call))
    }
  } catch (error) {
    if (!(error instanceof RelayRefusal)) {
      logger.warn('[meeting-download] http-proxy 失败', { error: String(error) })
    }
    if (response.headersSent) response.destroy()
    else sendFailure(response, error)
  }
  return true
}

async function relayText(call: RelayRequest): Promise<Head & { body: string; bodyEncoding: 'utf8' }> {
  const started = performance.now()
  const path = call.url.pathname
  const response = await fetchUpstream(call.url, requestInit(call))
  const elapsedMs = elapsedSince(started)
  const body = await response.text()
  if (path.includes('/recordings/') && path.includes('/download')) {
    logger.warn('[meeting-download] http-proxy 录音下载未走 binaryResponse', {
      path,
      httpStatus: response.status,
      bodyChars: body.length,
      elapsedMs,
    })
  }
  return { ...headOf(response), body, bodyEncoding: 'utf8' }
}

async function relayBytes(call: RelayRequest): Promise<{ head: Head; bytes: Buffer }> {
  const started = performance.now()
  const path = call.url.pathname
  const isDownload = path.includes('/download')
  const init = requestInit(call)
  let usedDirectFetch = isDownload
  let response = await fetchUpstream(call.url, init, isDownload)
  let bytes: Buffer
  try {
    bytes = await readBytes(response)
  } catch (error) {
    // Asked again, a request that changes data would change it twice.
    if (!isIncompleteNetworkBodyError(error) || !['GET', 'HEAD'].includes(init.method)) throw error
    logger.warn('[meeting-download] The body was cut short and is fetched again directly', {
      path,
      error: String(error),
    })
    usedDirectFetch = true
    response = await fetchUpstream(call.url, init, true)
    bytes = await readBytes(response)
  }
  if (isDownload || bytes.length === 0 || bytes.length > LARGE_BODY_BYTES) {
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
  return { head: headOf(response), bytes }
}

/** Written in pieces: one text of a whole recording takes twice as long. */
async function sendBytes(response: ServerResponse, head: Head, bytes: Buffer): Promise<void> {
  setCorsHeaders(response)
  response.writeHead(200, { 'Content-Type': 'application/json; charset=utf-8' })
  await pipeline(function* () {
    yield `${JSON.stringify(head).slice(0, -1)},"body":"`
    for (let at = 0; at < bytes.length; at += PIECE_BYTES) {
      yield bytes.toString('base64', at, Math.min(at + PIECE_BYTES, bytes.length))
    }
    yield '","bodyEncoding":"base64"}'
  }, response)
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

function headOf({ ok, status, headers }: Response): Head {
  return { success: true, ok, status, headers: Object.fromEntries(headers) }
}

function requestInit({ headers, fields }: RelayRequest): RequestInit & { method: string } {
  const { body, bodyEncoding } = fields
  const method = typeof fields['method'] === 'string' ? fields['method'].toUpperCase() || 'GET' : 'GET'
  if (body == null || method === 'GET' || method === 'HEAD') return { method, headers }
  // Always as bytes: for a text the HTTP client would add a content type of its own.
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
