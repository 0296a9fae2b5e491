import type { GatewayStatus } from '#contract/gateway-status'

/** The events that `GatewayManager` emits, with their arguments. */
export interface GatewayEvents {
  status: [GatewayStatus]
  error: [Error]
  notification: [unknown]
  message: [unknown]
  'chat:message': [unknown]
  'channel:status': [unknown]
  exit: [number | null]
}
