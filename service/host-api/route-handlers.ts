import type { BrowserWindow } from 'electron'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { HostEventBus } from '../core/event-bus'
import type { GatewayManager } from '../gateway/manager'
import type { ClawHubService } from '../provisioning/clawhub'
import { handleAppRoutes } from './app-routes'
import { handleAuthSessionRoutes } from './auth-session-routes'
import { refuseForeignOrigin } from './foreign-callers'
import { handleHttpProxyRoutes } from './http-proxy-routes'
import { handleHttpStreamProxyRoutes } from './http-stream-proxy-routes'
import { handleLogRoutes } from './log-routes'
import { handleSettingsRoutes } from './settings-routes'

/** What `initialize` hands to the server, and the server to every route group. */
export interface HostApiContext {
  gatewayManager: GatewayManager
  clawHubService: ClawHubService
  eventBus: HostEventBus
  mainWindow: BrowserWindow
}

/** Answers true when it took the request; else it has written nothing to the response. */
export type RouteHandler = (
  request: IncomingMessage,
  response: ServerResponse,
  address: URL,
  context: HostApiContext,
) => Promise<boolean>

/** Asked in this order until one takes the request. */
export const routeHandlers: RouteHandler[] = [
  handleAuthSessionRoutes,
  // What stands below answers our own pages as well.
  refuseForeignOrigin,
  handleAppRoutes,
  handleHttpProxyRoutes,
  handleHttpStreamProxyRoutes,
  handleSettingsRoutes,
  handleLogRoutes,
]
