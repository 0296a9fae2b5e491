import type { BrowserWindow } from 'electron'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { HostEventBus } from '../core/event-bus'
import type { GatewayManager } from '../gateway/manager'
import type { ClawHubService } from '../skills/clawhub'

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
