import type { IncomingMessage } from 'node:http'
import { isJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { isOwnRequest } from '../core/own-requests'
import type { Services } from '../services'
import { parseJsonBody, sendJson, sendPrivateJson } from './json-http'
import type { RouteHandler } from './route-handler'

export interface Call {
  services: Services
  /** What stands in the place of each "*" of the route's path, decoded. */
  params: string[]
  query: URLSearchParams
  /** The fields of the request's JSON. */
  readBody: () => Promise<JsonObject>
  request: IncomingMessage
}

type Answer = (call: Call) => object | null | undefined | Promise<object | null | undefined>

/** Secrets are answered privately: to the application's own pages, and kept by no cache. */
type Route = Answer | { private: Answer }

/** Raised by a route that answers with another status than 200, or 500 for what went wrong. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    /** What the answer tells beside the message. */
    readonly details: object = {},
  ) {
    super(message)
  }
}

/**
 * Routes of one matter, as "<method> <path>", asked in their order. In a path "*" stands for one segment, at its
 * end for all that follows.
 */
export function routeGroup(
  routes: Record<`${'GET' | 'POST' | 'PUT' | 'DELETE'} /api/${string}`, Route>,
): RouteHandler {
  const table = Object.entries(routes).map(([name, route]) => ({ pattern: patternOf(name), route }))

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
        const params = match.slice(1).map(part => decodeURIComponent(part))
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
