import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Services } from '../services'

/** Returns true if it has answered the request. Otherwise it has written nothing, and the next handler is asked. */
export type RouteHandler = (
  request: IncomingMessage,
  response: ServerResponse,
  address: URL,
  services: Services,
) => Promise<boolean>
