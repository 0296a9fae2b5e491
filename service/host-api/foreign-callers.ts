import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'
import { isOwnRequest } from '../core/own-requests'
import { isUiOrigin } from '../core/ui-origin'
import { isFromThisUser } from './caller-user'
import { isBrowserOriginated, sendPrivateJson } from './json-http'
import type { RouteHandler } from './route-handler'

const OWN_HOST = /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/i

/**
 * Refuses requests to another host name. A web site can point its own name at 127.0.0.1: the browser then takes this
 * server for a part of that site, and only the Host header shows it.
 */
export function refuseForeignHost(request: IncomingMessage, response: ServerResponse): boolean {
  if (OWN_HOST.test(request.headers.host ?? '')) return false
  sendPrivateJson(response, 403, { success: false, error: 'Host not allowed' })
  return true
}

/** Connections that are known to belong to this user. Finding that out takes a while, so it is done once for each. */
const ownSockets = new WeakSet<Socket>()

/**
 * Refuses other users of this computer. They can reach this server, and could have an agent run commands in this user's
 * name.
 */
export async function refuseOtherUser(
  request: IncomingMessage,
  response: ServerResponse,
  isOurs = isFromThisUser,
): Promise<boolean> {
  const { socket } = request
  if (isOwnRequest(request) || ownSockets.has(socket)) return false
  // Nobody can tell any more who has hung up meanwhile.
  if ((await isOurs(socket)) && !socket.destroyed) {
    ownSockets.add(socket)
    return false
  }
  sendPrivateJson(response, 403, { success: false, error: 'User not allowed' })
  return true
}

/** Refuses foreign web pages. Every page in the user's browser can reach this server, but only our own may use it. */
export const refuseForeignOrigin: RouteHandler = async (request, response) => {
  if (!isBrowserOriginated(request) || isUiOrigin(request.headers.origin ?? '')) return false
  sendPrivateJson(response, 403, { success: false, error: 'Origin not allowed' })
  return true
}
