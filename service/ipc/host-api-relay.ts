import { request, type IncomingHttpHeaders } from 'node:http'
import { text } from 'node:stream/consumers'
import { errorText } from '#contract/error-text'
import type { HostApiProxyRequest, HostApiProxyResponse } from '#contract/host-api-relay'
import { readRelayRequest, RelayRefusal, relayToCloud } from '../core/cloud-relay'
import { logger } from '../core/logger'
import { OWN_REQUEST_HEADERS } from '../core/own-requests'
import { PORTS } from '../core/ports'
import { handle } from '../core/request-channel'

/** The route for requests to the cloud. Pages use it all the time, and with bodies of many megabytes. */
const CLOUD_RELAY_PATH = '/api/http-proxy'

type Answer = Extract<HostApiProxyResponse, { ok: true }>['data']

export function registerHostApiProxyHandlers(): void {
  handle('hostapi:fetch', relay)
}

/** Calls the local HTTP API for a page, as the service process's own call: private routes answer it too. */
export async function relay(
  call: HostApiProxyRequest,
  port: number = PORTS.PENDRIX_HOST_API,
): Promise<HostApiProxyResponse> {
  try {
    const { path, method, headers = {}, body } = call
    if (typeof path !== 'string' || !path.startsWith('/')) {
      throw new Error(`Invalid host API path: ${String(path)}`)
    }
    if (path === CLOUD_RELAY_PATH && method === 'POST') return { ok: true, data: await askCloud(body) }
    const sentHeaders = { ...headers }
    if (body != null && typeof body !== 'string' && !headers['Content-Type'] && !headers['content-type']) {
      sentHeaders['Content-Type'] = 'application/json'
    }
    const answer = await callHostApi(
      {
        port,
        path,
        method: (method || 'GET').toUpperCase(),
        headers: { ...sentHeaders, ...OWN_REQUEST_HEADERS },
      },
      body == null || typeof body === 'string' ? body : JSON.stringify(body),
    )
    return { ok: true, data: read(answer, path) }
  } catch (error) {
    logger.warn(`[hostapi:fetch] ${call?.method ?? 'GET'} ${call?.path} got no answer:`, error)
    return { ok: false, error: { message: errorText(error) } }
  }
}

/** Answers like the route `CLOUD_RELAY_PATH`, without an HTTP call: large bodies would pass the local network twice. */
async function askCloud(request: unknown): Promise<Answer> {
  try {
    const call: unknown = typeof request === 'string' ? JSON.parse(request || '{}') : request
    const { body, ...head } = await relayToCloud(call)
    const content =
      typeof body === 'string'
        ? { body, bodyEncoding: 'utf8' }
        : { body: body.toString('base64'), bodyEncoding: 'base64' }
    const targetPath = readRelayRequest(call).url.pathname
    if (targetPath.includes('/download') && (content.bodyEncoding === 'base64' || !body)) {
      logger.info('[meeting-download] hostapi:fetch http-proxy 回包', {
        targetPath,
        nestedStatus: head.status,
        nestedOk: head.ok,
        bodyEncoding: content.bodyEncoding,
        bodyChars: content.body.length,
        nestedContentLength: head.headers['content-length'] ?? '',
      })
    }
    return { status: 200, ok: true, json: { success: true, ...head, ...content } }
  } catch (error) {
    if (error instanceof RelayRefusal) {
      return { status: error.status, ok: false, json: { success: false, error: error.message } }
    }
    logger.warn('[meeting-download] http-proxy 失败', { error: String(error) })
    return { status: 500, ok: false, json: { success: false, error: String(error) } }
  }
}

interface HostApiAnswer {
  status: number
  headers: IncomingHttpHeaders
  body: string
}

/**
 * Doesn't use `fetch`: loading it would delay the first page by 100 ms, and it waits at most 300 s for an answer, while
 * some routes take longer.
 */
function callHostApi(
  call: { port: number; path: string; method: string; headers: Record<string, string> },
  body: string | null | undefined,
): Promise<HostApiAnswer> {
  return new Promise((resolve, reject) => {
    const asked = request({ host: '127.0.0.1', ...call }, answer => {
      const { statusCode: status = 0, headers } = answer
      text(answer).then(whole => resolve({ status, headers, body: whole }), reject)
    })
    asked.on('error', reject)
    // Node sends the body of a DELETE without its length, and the server would take it for another request.
    if (body != null) asked.setHeader('Content-Length', Buffer.byteLength(body))
    asked.end(body ?? undefined)
  })
}

function read({ status, headers, body }: HostApiAnswer, path: string): Answer {
  const ok = status >= 200 && status < 300
  if (status === 204) return { status, ok }
  const { 'content-type': contentType = '', 'content-length': contentLengthHeader = '' } = headers
  if (!contentType.includes('application/json')) return { status, ok, text: body }
  try {
    return { status, ok, json: JSON.parse(body) as unknown }
  } catch (error) {
    const about = { path, contentType, contentLengthHeader, error: String(error) }
    logger.warn('[meeting-download] hostapi:fetch JSON 解析失败', about)
    return { status, ok }
  }
}
