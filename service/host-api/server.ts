import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { logger } from '../core/logger'
import { PORTS } from '../core/ports'
import type { Services } from '../services'
import { refuseForeignHost, refuseOtherUser } from './foreign-callers'
import { sendJson } from './json-http'
import { routeHandlers } from './routes'

/** Returns before the server listens. If it can't, it emits "error", and the caller decides what to do. */
export function startHostApiServer(services: Services, port: number = PORTS.PENDRIX_HOST_API): Server {
  const server = createServer((request, response) => void answer(request, response, services, port))
  server.on('error', (error: NodeJS.ErrnoException) => {
    if (error.code === 'EACCES' || error.code === 'EADDRINUSE') {
      logger.error(
        `Host API server failed to bind port ${port}: ${error.message}. On Windows this is often caused by Hyper-V reserving the port range.`,
      )
    } else {
      logger.error('Host API server error:', error)
    }
  })
  server.listen(port, '127.0.0.1', () => {
    logger.info(`Host API server listening on http://127.0.0.1:${port}`)
  })
  return server
}

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  services: Services,
  port: number,
): Promise<void> {
  try {
    if (refuseForeignHost(request, response) || (await refuseOtherUser(request, response))) return
    const address = new URL(request.url || '/', `http://127.0.0.1:${port}`)
    for (const handler of routeHandlers) {
      if (await handler(request, response, address, services)) return
    }
    sendJson(response, 404, {
      success: false,
      error: `No route for ${request.method} ${address.pathname}`,
    })
  } catch (error) {
    logger.error('Host API request failed:', error)
    // An answer that has begun can't get another status any more: it is broken off.
    if (response.headersSent) response.destroy()
    else sendJson(response, 500, { success: false, error: String(error) })
  }
}
