import { createServer, type IncomingMessage, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { app, session } from 'electron'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { isIncompleteNetworkBodyError, proxyAwareFetch } from './proxy-aware-fetch'

const servers: { close(): void }[] = []
afterEach(() => servers.splice(0).forEach(server => server.close()))
beforeAll(() => app.whenReady())

/** The name leads to this machine, but isn't taken for a loopback address: requests to those never pass a proxy. */
async function serve(listener: RequestListener): Promise<string> {
  const server = createServer(listener)
  servers.push(server)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return `http://site.kelvane.test:${(server.address() as AddressInfo).port}`
}

test('an answer arrives with its status, headers and body', async () => {
  const origin = await serve(async (request, response) => {
    response.writeHead(404, { 'X-Asked': `${request.method} ${request.url}` }).end(await text(request))
  })
  const response = await proxyAwareFetch(`${origin}/a?b`, { method: 'PUT', body: 'Grüße' })
  expect(response.status).toBe(404)
  expect(response.headers.get('x-asked')).toBe('PUT /a?b')
  expect(await response.text()).toBe('Grüße')
})

test('names of any language arrive in headers, as the same bytes whichever way the answer came', async () => {
  const asBytes = (text: string) => Buffer.from(text).toString('latin1')
  const name = asBytes('attachment; filename="会议记录.docx"')
  const origin = await serve((_request, response) => {
    response
      .writeHead(200, asBytes('好'), { 'Content-Disposition': name, 'Set-Cookie': ['a=é', 'b=2'] })
      .end('文')
  })
  for (const preferNodeFetch of [false, true]) {
    const response = await proxyAwareFetch(origin, {}, { preferNodeFetch })
    expect(response.headers.get('content-disposition')).toBe(name)
    expect(response.headers.getSetCookie()).toHaveLength(2)
    expect(await response.text()).toBe('文')
  }
})

test('a status that no response can have fails the request', async () => {
  const origin = await serve((_request, response) => response.writeHead(700).end())
  await expect(proxyAwareFetch(origin, { method: 'POST' })).rejects.toThrow(RangeError)
})

test.each([
  ['GET', 2],
  ['POST', 1],
])('a %s whose answer is lost reaches the server %i times', async (method, times) => {
  let received = 0
  const origin = await serve(request => {
    received++
    request.socket.destroy()
  })
  await expect(proxyAwareFetch(origin, { method })).rejects.toThrow(/fetch failed|net::ERR_/)
  expect(received).toBe(times)
})

test('a request takes the proxy that the session has, and the direct way when there is none any more', async () => {
  const origin = await serve((_request, response) => response.end('direct'))
  const proxy = await serve((_request, response) => response.end('proxy'))
  const answer = async () => await (await proxyAwareFetch(origin)).text()

  const set = (proxyRules: string) => session.defaultSession.setProxy({ mode: 'fixed_servers', proxyRules })
  await set(`http=${proxy}`)
  expect(await answer()).toBe('proxy')
  await set('http=http://127.0.0.2:9')
  expect(await answer()).toBe('direct')
  await session.defaultSession.setProxy({ mode: 'direct' })
})

test('a redirect to another origin takes no token along', async () => {
  const seen: IncomingMessage['headers'][] = []
  const target = await serve((request, response) => {
    seen.push(request.headers)
    response.end('there')
  })
  const origin = await serve((_request, response) => {
    response.writeHead(302, { Location: `${target}/file` }).end()
  })
  const targets: string[] = []
  const response = await proxyAwareFetch(
    origin,
    { headers: { 'access-token': 'secret', Authorization: 'secret', Range: 'bytes=0-1' } },
    { onRedirect: url => void targets.push(url.href) },
  )
  expect(await response.text()).toBe('there')
  expect(targets).toEqual([`${target}/file`])
  expect(seen[0]).toMatchObject({ range: 'bytes=0-1' })
  expect(JSON.stringify(seen)).not.toContain('secret')
})

test.each([false, true])('a refused redirect is never asked (direct: %s)', async preferNodeFetch => {
  let asked = 0
  const origin = await serve((request, response) => {
    asked++
    response.writeHead(302, { Location: '/next' }).end(request.url)
  })
  const onRedirect = () => {
    throw new Error('refused')
  }
  await expect(proxyAwareFetch(origin, {}, { preferNodeFetch, onRedirect })).rejects.toThrow('refused')
  expect(asked).toBe(1)
})

test('an abort ends the request at the server, also during the body', async () => {
  let markClosed = () => {}
  const closed = new Promise<void>(resolve => (markClosed = resolve))
  const origin = await serve((_request, response) => {
    response.once('close', markClosed)
    response.write('first')
  })
  const abort = new AbortController()
  const response = await proxyAwareFetch(origin, { signal: abort.signal })
  abort.abort()
  await closed
  await expect(response.text()).rejects.toThrow(/abort/i)
})

test.each([
  [new Error('terminated'), true],
  [new Error('net::ERR_CONTENT_LENGTH_MISMATCH'), true],
  ['net::err_empty_response', true],
  [new Error('net::ERR_NAME_NOT_RESOLVED'), false],
])('%s is a body cut short: %s', (error, expected) =>
  expect(isIncompleteNetworkBodyError(error)).toBe(expected),
)
