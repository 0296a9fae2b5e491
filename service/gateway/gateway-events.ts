import type { GatewayStatus } from '#contract/gateway-status'

/** What `GatewayManager` tells the rest of the service process. */
export interface GatewayEvents {
  status: [GatewayStatus]
  error: [Error]
  notification: [unknown]
  message: [unknown]
  'chat:message': [unknown]
  'channel:status': [unknown]
  exit: [number | null]
}
