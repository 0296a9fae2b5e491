import type { GatewayHttpRequest, GatewayHttpAnswer } from '#contract/gateway-requests'
import { reasonText } from '#contract/reasons'
import { startPatience } from '../core/patience'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { getSetting } from '../core/settings'
import type { GatewayManager } from './manager'

const DEFAULT_TIMEOUT_MS = 15_000

/**
 * Sends the gateway an HTTP request. An error status is returned, not raised. Without our connection to the gateway
 * nothing is sent: another program may hold the port, and would learn the token.
 */
export async function requestGatewayHttp(
  gateway: Pick<GatewayManager, 'getStatus' | 'isConnected'>,
  request: GatewayHttpRequest = {},
): Promise<GatewayHttpAnswer> {
  if (!gateway.isConnected()) throw new Error(reasonText('Gateway not connected'))
  const { path = '/', method = 'GET', body, timeoutMs = 0 } = request
  const headers = new Headers(request.headers)
  const token = await getSetting('gatewayToken')
  if (token && !headers.has('Authorization')) headers.set('Authorization', `Bearer ${token}`)
  if (body != null && !headers.has('Content-Type')) headers.set('Content-Type', 'application/json')

  // The answer has to begin in time. Its body may take longer.
  const limitMs = timeoutMs > 0 ? timeoutMs : DEFAULT_TIMEOUT_MS
  const patience = startPatience(limitMs, 'The operation was aborted due to timeout')
  const response = await proxyAwareFetch(
    `http://127.0.0.1:${gateway.getStatus().port}${path.startsWith('/') ? path : '/'}`,
    {
      method: method.toUpperCase(),
      headers,
      signal: patience.signal,
      ...(body != null && { body: typeof body === 'string' ? body : JSON.stringify(body) }),
    },
  ).finally(patience.end)
  const { status, ok } = response
  const isJson = response.headers.get('content-type')?.toLowerCase().includes('application/json')
  return { status, ok, ...(isJson ? { json: await response.json() } : { text: await response.text() }) }
}
