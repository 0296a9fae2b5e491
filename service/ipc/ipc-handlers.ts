import type { BrowserWindow } from 'electron'
import type { GatewayManager } from '../gateway/manager'
import type { ClawHubService } from '../provisioning/clawhub'
import { registerHostApiProxyHandlers } from './host-api-relay'

/** Registers every group of handlers, in this order; called once, before a page's first request is let through. */
export function registerIpcHandlers(
  _gatewayManager: GatewayManager,
  _clawHubService: ClawHubService,
  _mainWindow: BrowserWindow,
): void {
  registerHostApiProxyHandlers()
}
