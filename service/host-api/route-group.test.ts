import type { IncomingMessage, ServerResponse } from 'node:http'
import { expect, test } from 'vitest'
import type { Services } from '../services'
import { Refusal, routeGroup } from './route-group'

/**
 * The routes give back their `params`, so each reply shows what the stars matched. A star in the
 * middle stops at a slash but accepts `%2F`; the last one takes `theme/dark` whole, and may match
 * nothing, which leaves the empty text after the comma in `a,`.
 */
const handler = routeGroup({
  'GET /api/providers/*/api-key': ({ params }) => ({ apiKey: params.join() }),
  'GET /api/settings/*': ({ params }) => ({ value: params }),
  'DELETE /api/agents/*/channels/*': ({ params }) => {
    throw new Refusal(404, `No such channel: ${params.join()}`)
  },
})

test.each([
  ['GET', '/api/providers/a%2Fb/api-key', 200, { apiKey: 'a/b' }],
  ['GET', '/api/providers/a/b/api-key', undefined, undefined],
  ['GET', '/api/settings/theme/dark', 200, { value: ['theme/dark'] }],
  ['DELETE', '/api/agents/a/channels/', 404, { success: false, error: 'No such channel: a,' }],
  ['PUT', '/api/settings/theme', undefined, undefined],
])('%s %s answers %s', async (method, path, status, reply) => {
  // Stays empty if nothing is written, so the comparison below also proves that an unmatched
  // request leaves the response untouched.
  const sent: { status?: number; body?: unknown } = {}
  const response = {
    setHeader: () => undefined,
    writeHead(code: number) {
      sent.status = code
      return { end: (body: string) => (sent.body = JSON.parse(body)) }
    },
  }
  const taken = await handler(
    { method, headers: {} } as IncomingMessage,
    response as unknown as ServerResponse,
    new URL(path, 'http://127.0.0.1'),
    {} as Services,
  )
  expect({ taken, ...sent }).toEqual(status ? { taken: true, status, body: reply } : { taken: false })
})
