import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream/promises'
import { RelayRefusal, relayToCloud, type CloudAnswer } from '../core/cloud-relay'
import { logger } from '../core/logger'
import { parseJsonBody, sendJson, setCorsHeaders } from './json-http'
import type { RouteHandler } from './route-handler'

/** A multiple of three bytes, so that no piece's Base64 text ends with padding and the pieces can be joined. */
const PIECE_BYTES = 3 * 256 * 1024

/** Sends one request to the cloud for the caller. The answer is a record that holds the cloud's whole answer. */
export const handleHttpProxyRoutes: RouteHandler = async (request, response, address) => {
  if (address.pathname !== '/api/http-proxy') return false
  try {
    const asked = await readRelayBody(request)
    const { body, ...head } = await relayToCloud(asked, signalOf(response))
    if (typeof body === 'string') {
      sendJson(response, 200, { success: true, ...head, body, bodyEncoding: 'utf8' })
    } else {
      await sendBytes(response, { success: true, ...head }, body)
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

export async function readRelayBody(request: IncomingMessage): Promise<unknown> {
  if (request.method !== 'POST') throw new RelayRefusal(405, 'Method not allowed')
  return await parseJsonBody(request)
}

/** A signal that is aborted when the caller has closed the connection. */
export function signalOf(response: ServerResponse): AbortSignal {
  const gone = new AbortController()
  response.once('close', () => gone.abort())
  return gone.signal
}

export function sendFailure(response: ServerResponse, error: unknown): void {
  if (error instanceof RelayRefusal)
    sendJson(response, error.status, { success: false, error: error.message })
  else sendJson(response, 500, { success: false, error: String(error) })
}

/** Writes the record with its body in pieces. Turning a whole recording into one string takes twice as long. */
async function sendBytes(
  response: ServerResponse,
  head: { success: true } & Omit<CloudAnswer, 'body'>,
  bytes: Buffer,
): Promise<void> {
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
