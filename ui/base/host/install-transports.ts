/*
 * Registers the gateway's two transports, then applies the policy that decides whether requests
 * may use them or go over IPC alone.
 */
import { createGatewayHttpTransport } from './gateway-http-transport'
import { createGatewayWsTransport } from './gateway-ws-transport'
import { applyTransportPolicy, registerTransport } from './transport-policy'

/** Called once, before the page's first request. */
export function installTransports(): void {
  registerTransport('ws', createGatewayWsTransport())
  registerTransport('http', createGatewayHttpTransport())
  applyTransportPolicy()
}
