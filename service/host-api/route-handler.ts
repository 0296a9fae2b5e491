import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Services } from '../services'

/** Answers true when it took the request; else it has written nothing to the response. */
export type RouteHandler = (
  request: IncomingMessage,
  response: ServerResponse,
  address: URL,
  services: Services,
) => Promise<boolean>
