import type { IncomingMessage } from 'node:http'
import type { HostApiRefusal, HostApiRoute, HostApiRoutes } from '#contract/host-api-routes'
import { isJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { isOwnRequest } from '../core/own-requests'
import type { Services } from '../services'
import { parseJsonBody, sendJson, sendPrivateJson } from './json-http'
import type { RouteHandler } from './route-handler'

export interface Call {
  services: Services
  /** The decoded parts of the address that match each "*" in the route's path. */
  params: string[]
  query: URLSearchParams
  /** Reads the JSON object that was sent with the request. */
  readBody: () => Promise<JsonObject>
  request: IncomingMessage
}

type Answer<Name extends HostApiRoute> = HostApiRoutes[Name]['answer'] | HostApiRefusal
type Handler<Name extends HostApiRoute> = (call: Call) => Answer<Name> | Promise<Answer<Name>>

/** A `private` route answers only the application's own pages, and no cache keeps the answer: for secrets. */
type Route<Name extends HostApiRoute> = Handler<Name> | { private: Handler<Name> }
type Routes = { [Name in HostApiRoute]?: Route<Name> }

/** Thrown by a route to answer with a status of its choice. Any other error is answered with status 500. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    /** More fields for the answer. */
    readonly details: object = {},
  ) {
    super(message)
  }
}

/**
 * Makes a handler from routes named "<method> <path>". The first that matches answers. In a path "*" stands for one
 * segment; at the end it stands for the whole rest. What it stands for is decoded by `decode`.
 */
export function routeGroup(
  routes: Routes,
  decode: (part: string) => string = decodeURIComponent,
): RouteHandler {
  const table = Object.entries<Route<HostApiRoute>>(routes).map(([name, route]) => ({
    pattern: patternOf(name),
    route,
  }))

  return async (request, response, { pathname, searchParams: query }, services) => {
    const name = `${request.method} ${pathname}`
    for (const { pattern, route } of table) {
      const match = pattern.exec(name)
      if (!match) continue
      const [answer, send] =
        typeof route === 'function' ? [route, sendJson] : [route.private, sendPrivateJson]
      try {
        if (send === sendPrivateJson && !isOwnRequest(request)) {
          throw new Refusal(403, 'Only the application itself gets this answer')
        }
        const params = match.slice(1).map(part => decode(part))
        const readBody = () => parseJsonObjectOf(request)
        send(response, 200, await answer({ services, params, query, readBody, request }))
      } catch (error) {
        const refused = error instanceof Refusal
        if (!refused) logger.error(`${name} failed:`, error)
        send(response, refused ? error.status : 500, {
          success: false,
          error: refused ? error.message : String(error),
          ...(refused && error.details),
        })
      }
      return true
    }
    return false
  }
}

async function parseJsonObjectOf(request: IncomingMessage): Promise<JsonObject> {
  const body = await parseJsonBody(request)
  if (!isJsonObject(body)) throw new TypeError('The request holds no JSON object')
  return body
}

function patternOf(name: string): RegExp {
  const path = name.replace(/[.+?^${}()|[\]\\]/g, '\\$&')
  return new RegExp(`^${path.replace(/\*(?=.)/g, '([^/]*)').replace(/\*$/, '(.*)')}$`)
}
