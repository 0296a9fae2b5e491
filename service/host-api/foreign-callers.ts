import type { IncomingMessage, ServerResponse } from 'node:http'
import { isUiOrigin } from '../core/ui-origin'
import { isBrowserOriginated, sendPrivateJson } from './json-http'
import type { RouteHandler } from './route-handler'

const OWN_HOST = /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/i

/**
 * A site can point its own name at 127.0.0.1: its pages then call this server as their own origin,
 * and only the Host header tells.
 */
export function refuseForeignHost(request: IncomingMessage, response: ServerResponse): boolean {
  if (OWN_HOST.test(request.headers.host ?? '')) return false
  sendPrivateJson(response, 403, { success: false, error: 'Host not allowed' })
  return true
}

/** Every site that is open in the user's browser can reach this server; only our own pages may use it. */
export const refuseForeignOrigin: RouteHandler = async (request, response) => {
  if (!isBrowserOriginated(request) || isUiOrigin(request.headers.origin ?? '')) return false
  sendPrivateJson(response, 403, { success: false, error: 'Origin not allowed' })
  return true
}
