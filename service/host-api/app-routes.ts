import { sendNoContent, setCorsHeaders } from './json-http'
import type { RouteHandler } from './route-handler'

/** The stream of events, and the answer to browsers' preflight requests (OPTIONS) on any path. */
export const handleAppRoutes: RouteHandler = async (
  request,
  response,
  address,
  { eventBus, gatewayManager },
) => {
  if (request.method === 'GET' && address.pathname === '/api/events') {
    setCorsHeaders(response)
    response.writeHead(200, {
      'Content-Type': 'text/event-stream; charset=utf-8',
      'Cache-Control': 'no-cache, no-transform',
      Connection: 'keep-alive',
    })
    response.write(': connected\n\n')
    eventBus.addSseClient(response)
    const status = JSON.stringify(gatewayManager.getStatus())
    response.write(`event: gateway:status\ndata: ${status}\n\n`)
    return true
  }
  if (request.method === 'OPTIONS') {
    sendNoContent(response)
    return true
  }
  return false
}
