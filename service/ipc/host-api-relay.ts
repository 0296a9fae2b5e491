import { request, type IncomingHttpHeaders } from 'node:http'
import { text } from 'node:stream/consumers'
import { errorText } from '#contract/error-text'
import type { HostApiProxyRequest, HostApiProxyResponse } from '#contract/host-api-relay'
import { logger } from '../core/logger'
import { PORTS } from '../core/ports'
import { handle } from '../core/request-channel'

/** The cloud relay as the meeting downloads use it; its answers are worth a line in the log. */
const CLOUD_RELAY_PATH = '/api/http-proxy'

type Answer = Extract<HostApiProxyResponse, { ok: true }>['data']

export function registerHostApiProxyHandlers(): void {
  handle('hostapi:fetch', relay)
}

/** Calls the local HTTP API on a page's behalf: as the service process's own call, without an origin. */
export async function relay(
  call: HostApiProxyRequest,
  port: number = PORTS.PENDRIX_HOST_API,
): Promise<HostApiProxyResponse> {
  try {
    const { path, method, headers = {}, body } = call
    if (typeof path !== 'string' || !path.startsWith('/')) {
      throw new Error(`Invalid host API path: ${String(path)}`)
    }
    const sentHeaders = { ...headers }
    if (body != null && typeof body !== 'string' && !headers['Content-Type'] && !headers['content-type']) {
      sentHeaders['Content-Type'] = 'application/json'
    }
    const answer = await callHostApi(
      { port, path, method: (method || 'GET').toUpperCase(), headers: sentHeaders },
      body == null || typeof body === 'string' ? body : JSON.stringify(body),
    )
    const data = read(answer, path)
    if (path === CLOUD_RELAY_PATH) logDownload(body, data, answer.headers['content-length'] ?? '')
    return { ok: true, data }
  } catch (error) {
    return { ok: false, error: { message: errorText(error) } }
  }
}

interface HostApiAnswer {
  status: number
  headers: IncomingHttpHeaders
  body: string
}

/**
 * Without `fetch`: loading it would delay the first page by 100 ms, and it gives up on an answer after 300 s,
 * while some routes take longer.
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
    asked.end(body ?? undefined)
  })
}

function read({ status, headers, body }: HostApiAnswer, path: string): Answer {
  const ok = status >= 200 && status < 300
  if (status === 204) return { status, ok }
  if (!headers['content-type']?.includes('application/json')) return { status, ok, text: body }
  try {
    return { status, ok, json: JSON.parse(body) as unknown }
  } catch (error) {
    logger.warn('[meeting-download] hostapi:fetch JSON 解析失败', {
      path,
      contentType: headers['content-type'],
      contentLengthHeader: headers['content-length'] ?? '',
      error: String(error),
    })
    return { status, ok }
  }
}

/** Shows where a download got lost: in the cloud, in the relay, or on the way to the page. */
function logDownload(body: unknown, { status, json }: Answer, contentLengthHeader: string): void {
  const targetPath = relayedPath(body)
  const nested = (json ?? {}) as {
    status?: unknown
    ok?: unknown
    body?: unknown
    bodyEncoding?: unknown
    headers?: Record<string, unknown>
  }
  const content = typeof nested.body === 'string' ? nested.body : ''
  const isDownload = targetPath.includes('/download') && (nested.bodyEncoding === 'base64' || content === '')
  if (json !== undefined && !isDownload) return
  logger.info('[meeting-download] hostapi:fetch http-proxy 回包', {
    targetPath,
    proxyHttpStatus: status,
    jsonParseOk: json !== undefined,
    nestedStatus: nested.status,
    nestedOk: nested.ok,
    bodyEncoding: nested.bodyEncoding,
    bodyChars: content.length,
    contentLengthHeader,
    nestedContentLength: nested.headers?.['content-length'] ?? nested.headers?.['Content-Length'] ?? '',
  })
}

function relayedPath(body: unknown): string {
  try {
    return new URL((JSON.parse(body as string) as { url: string }).url).pathname
  } catch {
    return ''
  }
}
