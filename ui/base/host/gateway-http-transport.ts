/*
 * Carries a `gateway:rpc` call as an HTTP POST that the service process makes for the page, over
 * the IPC channel `gateway:httpProxy`.
 */
import type { Reply } from '#contract/channels'
import { readGatewayAnswer, readGatewayRpcCall } from './gateway-rpc-call'
import { invokeIpcChannel } from './ipc-transport'
import type { TransportInvoker } from './transport-policy'

/** Sends the request to the gateway's HTTP port. */
export const createGatewayHttpTransport = (): TransportInvoker => async (channel, args) => {
  const { method, params, timeoutMs } = readGatewayRpcCall('HTTP gateway transport', channel, args)
  const request = { path: '/rpc', method: 'POST', timeoutMs, body: { type: 'req', method, params } }
  const reply = (await invokeIpcChannel('gateway:httpProxy', [request])) as Reply<'gateway:httpProxy'>
  // Here the proxy itself failed; a refusal by the gateway arrives as JSON and is raised by
  // `readGatewayAnswer`.
  if (!reply.success) throw new Error(reply.error || 'Gateway HTTP proxy failed')
  const { json, text, status } = reply
  // `typeof null` is 'object', hence the second check.
  if (typeof json !== 'object' || json === null) {
    throw new Error(text || `Gateway HTTP returned non-JSON (status=${status})`)
  }
  return readGatewayAnswer(json, 'Gateway HTTP request failed')
}
