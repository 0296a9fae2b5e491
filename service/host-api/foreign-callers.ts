import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'
import { isOwnRequest } from '../core/own-requests'
import { listTcpSockets } from '../core/tcp-sockets'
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

/** Looking through the kernel's table takes 10 ms; a connection stays whose it is. */
const ownSockets = new WeakSet<Socket>()

/**
 * Every user of this computer can reach this server, and an agent would run commands for them as this user. Whose a
 * connection is, only Linux tells.
 */
export function refuseOtherUser(request: IncomingMessage, response: ServerResponse): boolean {
  const { socket } = request
  if (isOwnRequest(request) || ownSockets.has(socket)) return false
  if (isOfThisUser(socket)) {
    ownSockets.add(socket)
    return false
  }
  sendPrivateJson(response, 403, { success: false, error: 'User not allowed' })
  return true
}

function isOfThisUser({ localPort, remotePort }: Socket): boolean {
  const sockets = listTcpSockets()
  // A system that doesn't even show our own end can't tell.
  if (!sockets?.some(socket => socket.localPort === localPort)) return true
  const callers = sockets.filter(socket => socket.localPort === remotePort && socket.remotePort === localPort)
  return callers.length > 0 && callers.every(({ uid }) => uid === process.getuid?.())
}

/** Every site that is open in the user's browser can reach this server; only our own pages may use it. */
export const refuseForeignOrigin: RouteHandler = async (request, response) => {
  if (!isBrowserOriginated(request) || isUiOrigin(request.headers.origin ?? '')) return false
  sendPrivateJson(response, 403, { success: false, error: 'Origin not allowed' })
  return true
}
