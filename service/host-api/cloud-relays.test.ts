import { app, session } from 'electron'
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { relay } from '../ipc/host-api-relay'
import type { Services } from '../services'
import { startHostApiServer } from './server'

const servers: Server[] = []
let hostApi: string

beforeAll(async () => {
  const server = startHostApiServer({} as Services, 0)
  servers.push(server)
  await new Promise(resolve => server.once('listening', resolve))
  hostApi = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => {
  for (const server of servers) {
    server.close()
    server.closeAllConnections()
  }
})

/** A stand-in of the cloud. Tests call it cloud.kelvane.test, since the relays refuse addresses of this computer. */
async function upstream(listener: RequestListener): Promise<number> {
  const server = createServer(listener)
  servers.push(server)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return (server.address() as AddressInfo).port
}

async function ask(relay: 'http-proxy' | 'http-stream-proxy', request: object, signal?: AbortSignal) {
  return await fetch(`${hostApi}/api/${relay}`, {
    method: 'POST',
    body: JSON.stringify(request),
    signal: signal ?? null,
  })
}

test('bodies reach the cloud as they were meant', async () => {
  const port = await upstream(async (request, response) => {
    const type = request.headers['content-type'] ?? 'none'
    response.writeHead(404).end(`${request.method} ${type} ${await text(request)}`)
  })
  const url = `http://cloud.kelvane.test:${port}/x`
  const relayed = async (request: object) => {
    const reply = (await (await ask('http-proxy', { url, ...request })).json()) as { body: string }
    expect(reply).toMatchObject({ success: true, ok: false, status: 404, bodyEncoding: 'utf8' })
    return reply.body
  }
  const base64 = { method: 'put', bodyEncoding: 'base64', body: Buffer.from('Grüße').toString('base64') }
  expect(await relayed({ body: 'ignored' })).toBe('GET none ')
  expect(await relayed({ method: 'POST', body: { a: 1 } })).toBe('POST application/json {"a":1}')
  expect(await relayed(base64)).toBe('PUT none Grüße')
  expect(await relayed({ method: 'POST', headers: { 'content-type': 'text/plain' }, body: 'a' })).toBe(
    'POST text/plain a',
  )
})

test.each([
  [{}, 400, 'Missing url'],
  [{ url: 'cloud/path' }, 400, 'Invalid url'],
  [{ url: 'ftp://cloud.kelvane.test' }, 400, 'Only http/https are allowed'],
  [{ url: 'http://2130706433:13210/api/auth/session' }, 403, 'Blocked hostname'],
])('%j is refused with %i', async (request, status, error) => {
  for (const relay of ['http-proxy', 'http-stream-proxy'] as const) {
    const response = await ask(relay, request)
    expect(response.status).toBe(status)
    expect(await response.json()).toEqual({ success: false, error })
  }
})

test('a redirect to this machine is refused and never asked', async () => {
  let asked = false
  const secret = await upstream((_request, response) => {
    asked = true
    response.end('secret')
  })
  const port = await upstream((_request, response) => {
    response.writeHead(302, { Location: `http://127.0.0.1:${secret}` }).end()
  })
  const response = await ask('http-proxy', { url: `http://cloud.kelvane.test:${port}` })
  expect(response.status).toBe(403)
  expect(asked).toBe(false)
})

test.each([
  ['GET', 2, { success: true, body: Buffer.from('whole').toString('base64') }],
  ['POST', 1, { success: false }],
])('a %s whose body is cut short is sent %i times', async (method, times, reply) => {
  let received = 0
  const port = await upstream((request, response) => {
    received++
    if (received > 1) {
      response.end('whole')
      return
    }
    response.writeHead(200, { 'Content-Length': 100 })
    response.write('half', () => request.socket.destroy())
  })
  const url = `http://cloud.kelvane.test:${port}/recording`
  const response = await ask('http-proxy', { url, method, binaryResponse: true })
  expect(await response.json()).toMatchObject(reply)
  expect(received).toBe(times)
})

test('a document arrives through a proxy that is the only way out', async () => {
  await app.whenReady()
  const port = await upstream((request, response) => response.end(`for ${request.url}`))
  await session.defaultSession.setProxy({ mode: 'fixed_servers', proxyRules: `http=127.0.0.1:${port}` })
  try {
    const url = 'http://behind-the-proxy.invalid/summary/download'
    const reply = (await (await ask('http-proxy', { url, binaryResponse: true })).json()) as { body: string }
    expect(Buffer.from(reply.body, 'base64').toString()).toBe(`for ${url}`)
  } finally {
    await session.defaultSession.setProxy({ mode: 'direct' })
  }
})

test('a failed event stream shows its status to the page', async () => {
  const port = await upstream((_request, response) => {
    response.writeHead(401, { 'Content-Type': 'application/json' }).end('{}')
  })
  const response = await ask('http-stream-proxy', { url: `http://cloud.kelvane.test:${port}` })
  expect(response.status).toBe(200)
  expect(Object.fromEntries(response.headers)).toMatchObject({
    'x-upstream-status': '401',
    'x-upstream-ok': '0',
    'access-control-expose-headers': 'X-Upstream-Status, X-Upstream-Ok',
    'content-type': 'application/json',
  })
  expect(await response.text()).toBe('{}')
})

test('events pass on as they arrive, and a page that leaves ends the upstream', async () => {
  let markClosed = () => {}
  const closed = new Promise<void>(resolve => (markClosed = resolve))
  const port = await upstream((_request, response) => {
    response.once('close', markClosed)
    response.write('data: 1\n\n')
  })
  const page = new AbortController()
  const response = await ask('http-stream-proxy', { url: `http://cloud.kelvane.test:${port}` }, page.signal)
  const first = await response.body?.getReader().read()
  expect(Buffer.from(first?.value ?? []).toString()).toBe('data: 1\n\n')
  page.abort()
  await closed
})

test('a page that has given up leaves no request behind', async () => {
  let markClosed = () => {}
  const closed = new Promise<void>(resolve => (markClosed = resolve))
  const port = await upstream((_request, response) => void response.once('close', markClosed))
  const request = { url: `http://cloud.kelvane.test:${port}`, timeoutMs: 1000 }
  const reply = relay({ path: '/api/http-proxy', method: 'POST', body: JSON.stringify(request) })
  await closed
  expect(await reply).toMatchObject({ ok: true, data: { status: 500, json: { success: false } } })
})
