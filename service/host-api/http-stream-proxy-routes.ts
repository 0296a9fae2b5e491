import type { ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { fetchFromCloud, readRelayRequest, RelayRefusal } from '../core/cloud-relay'
import { logger } from '../core/logger'
import { readRelayBody, sendFailure, signalOf } from './http-proxy-routes'
import { setCorsHeaders } from './json-http'
import type { RouteHandler } from './route-handler'

/** Passes an event stream of the cloud on to the caller as it arrives, until one of them ends it. */
export const handleHttpStreamProxyRoutes: RouteHandler = async (request, response, address) => {
  if (address.pathname !== '/api/http-stream-proxy') return false
  const signal = signalOf(response)
  try {
    const { url, headers } = readRelayRequest(await readRelayBody(request))
    const upstream = await fetchFromCloud(url, { headers, signal })
    setCorsHeaders(response)
    response.writeHead(200, {
      'Content-Type': upstream.headers.get('content-type') ?? 'text/event-stream; charset=utf-8',
      'Cache-Control': 'no-cache, no-transform',
      Connection: 'keep-alive',
      'X-Upstream-Status': String(upstream.status),
      'X-Upstream-Ok': upstream.ok ? '1' : '0',
      // Browsers hide other headers from pages, and a page has to see whether the cloud refused the request.
      'Access-Control-Expose-Headers': 'X-Upstream-Status, X-Upstream-Ok',
    })
    response.flushHeaders()
    if (upstream.body) await pipeWebStreamToServerResponse(upstream.body as ReadableStream, response)
    else response.end()
  } catch (error) {
    if (signal.aborted) return true
    if (!(error instanceof RelayRefusal)) logger.error('[http-stream-proxy] failed:', error)
    sendFailure(response, error)
  }
  return true
}

async function pipeWebStreamToServerResponse(body: ReadableStream, response: ServerResponse): Promise<void> {
  try {
    // With `end`, a failure of the cloud would break off the reply, and the page would see a network error.
    await pipeline(Readable.fromWeb(body), response, { end: false })
  } catch (error) {
    if (response.destroyed) return
    logger.warn('[http-stream-proxy] upstream pipe error:', error)
  }
  response.end()
}
