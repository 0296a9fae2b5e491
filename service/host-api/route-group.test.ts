import type { IncomingMessage, ServerResponse } from 'node:http'
import { expect, test } from 'vitest'
import type { Services } from '../services'
import { Refusal, routeGroup } from './route-group'

const handler = routeGroup({
  'GET /api/agents/*/channels/*': ({ params }) => ({ params }),
  'GET /api/jobs/*': ({ params }) => ({ rest: params }),
  'DELETE /api/jobs/*': () => {
    throw new Refusal(404, 'No such job')
  },
})

test.each([
  ['GET', '/api/agents/a%2Fb/channels/x', 200, { params: ['a/b', 'x'] }],
  ['GET', '/api/agents/a/b/channels/x', undefined, undefined],
  ['GET', '/api/jobs/7/runs', 200, { rest: ['7/runs'] }],
  ['DELETE', '/api/jobs/', 404, { success: false, error: 'No such job' }],
  ['PUT', '/api/jobs/7', undefined, undefined],
])('%s %s answers %s', async (method, path, status, reply) => {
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
