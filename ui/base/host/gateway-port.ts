/*
 * Asks the service process for the gateway's port and keeps the answer for five seconds.
 */
import type { GatewayStatus } from '#contract/gateway-status'
import { invokeIpcChannel } from './ipc-transport'

const LIFE_MS = 5000
const USUAL_PORT = 18789

let known = { port: 0, until: 0 }

export async function resolveGatewayPort(): Promise<number> {
  if (known.until > performance.now()) return known.port
  const status = (await invokeIpcChannel('gateway:status', [])) as GatewayStatus | undefined
  // A missing status or a port of 0 gives the usual port, which is kept just as long.
  known = { port: status?.port || USUAL_PORT, until: performance.now() + LIFE_MS }
  return known.port
}
