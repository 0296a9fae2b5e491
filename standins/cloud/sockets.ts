/*
 * Accepts WebSocket connections on an HTTP server and passes each to the handler that a capability
 * has for its path. An upgrade is first recorded and given its fault. Depending on that fault, it
 * then ends with an HTTP status, or becomes a socket that is closed, refused or handed over.
 */
import type { IncomingMessage, Server } from 'node:http'
import { WebSocketServer } from 'ws'
import { capabilities } from './capabilities'
import { refuseSocket, type Call } from './capability'
import { takeFault, waitFor, type Control, type Fault } from './control'

export function acceptSockets(
  server: Server,
  control: Control,
  callOf: (request: IncomingMessage) => Call,
): void {
  const webSockets = new WebSocketServer({ noServer: true })
  server.on('upgrade', (request, stream, head) => {
    const path = new URL(request.url ?? '/', 'http://cloud').pathname
    const handler = capabilities.map(({ sockets }) => sockets?.[path]).find(Boolean)
    // An unknown path, or being offline, drops the connection before it is recorded or `takeFault`
    // is called.
    if (!handler || !control.online) return void stream.destroy()
    control.requests.push(`SOCKET ${path}`)
    void answer(takeFault(control, `SOCKET ${path}`))

    async function answer(fault: Fault) {
      await waitFor(fault)
      if (fault.httpStatus) return void stream.end(`HTTP/1.1 ${fault.httpStatus} Refused\r\n\r\n`)
      webSockets.handleUpgrade(request, stream, head, socket => {
        control.sockets.set(socket, path)
        socket.once('close', () => control.sockets.delete(socket))
        if (fault.cut) socket.close()
        else if (fault.code) refuseSocket(socket, fault.code, fault.message ?? '')
        else handler?.(callOf(request), socket, control)
      })
    }
  })
}
