/*
 * Runs the WebSocket transport against a real server on a free local port, while the IPC bridge is
 * a stub. The server plays the gateway: it greets, checks the token and answers by method name.
 * Tests steer it through the shared variables `refusal`, `greets` and `isConnected`, and read from
 * `connections` and `tokens` what reached it.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { WebSocket as NodeWebSocket, WebSocketServer, type WebSocket as ServerSocket } from 'ws'
import { createGatewayWsTransport } from './gateway-ws-transport'

const gateway = new WebSocketServer({ port: 0 })
const connections: ServerSocket[] = []
const tokens: unknown[] = []
let refusal: unknown
let greets = true
/** The service process's answers to whether it is connected to the gateway; without any, it is. */
const isConnected: boolean[] = []

beforeAll(async () => {
  // Any channel but `gateway:isConnected` gets the token answer. The spaces around the token prove
  // that the transport trims it, as the server accepts only 'secret'.
  const invoke = async (channel: string) =>
    channel === 'gateway:isConnected' ? (isConnected.shift() ?? true) : { success: true, token: ' secret ' }
  vi.stubGlobal('window', { bridge: { ipc: { invoke }, platform: 'linux' } })
  vi.stubGlobal('navigator', { userAgent: 'page', language: 'en' })
  // The server may be listening already, and then the event would not come again.
  if (!gateway.address()) await once(gateway, 'listening')
  gateway.on('connection', socket => {
    connections.push(socket)
    const say = (frame: object) => socket.send(JSON.stringify(frame))
    if (greets) say({ type: 'event', event: 'connect.challenge', payload: { nonce: 'n' } })
    socket.on('message', data => {
      const { id, method, params } = JSON.parse((data as Buffer).toString())
      if (method === 'connect') {
        tokens.push(params.auth?.token)
        const known = params.auth?.token === 'secret' && !refusal
        return say({ type: 'res', id, ok: known, ...(known ? {} : { error: refusal }) })
      }
      // Leaves the request without an answer, so that a time limit or a broken connection has to
      // end it.
      if (method === 'hang') return
      if (method === 'fail') return say({ type: 'res', id, ok: false, error: { code: 7, message: 'no' } })
      say({ type: 'res', id, ok: true, payload: { method, params } })
    })
  })
})
afterAll(() => gateway.close())
// `isConnected` needs no reset as long as each test uses up the answers that it pushes.
beforeEach(() => {
  connections.length = 0
  tokens.length = 0
  refusal = undefined
  greets = true
})

const createTransport = () => {
  const url = `ws://127.0.0.1:${(gateway.address() as AddressInfo).port}`
  // The opening limit of 300 ms keeps the test of the missing greeting short.
  const call = createGatewayWsTransport(async () => new NodeWebSocket(url) as unknown as WebSocket, 300)
  return (...args: unknown[]) => call('gateway:rpc', args)
}

test('many requests share one connection, and each gets its own answer', async () => {
  const ask = createTransport()
  const answers = await Promise.all(['a', 'b', 'c'].map(method => ask(method, { of: method })))
  expect(answers).toEqual(
    ['a', 'b', 'c'].map(method => ({ success: true, result: { method, params: { of: method } } })),
  )
  await expect(ask('fail')).rejects.toThrow('7: no')
  await expect(ask('hang', {}, 50)).rejects.toThrow('Gateway WS timeout: hang')
  // Neither a refused request nor one that timed out costs the connection.
  expect(connections).toHaveLength(1)
})

test('when the connection breaks off, waiting requests fail and the next one connects again', async () => {
  const ask = createTransport()
  await ask('a')
  const waiting = ask('hang')
  // Breaks the connection off from the server's side, without a closing handshake.
  connections[0]?.terminate()
  await expect(waiting).rejects.toThrow('Gateway WS closed')
  expect(await ask('b')).toMatchObject({ result: { method: 'b' } })
  expect(connections).toHaveLength(2)
})

test('a request fails when the gateway refuses the page or never greets it', async () => {
  const ask = createTransport()
  refusal = { message: 'origin not allowed' }
  await expect(ask('a')).rejects.toThrow('Gateway WS connect failed: origin not allowed')
  // The refused connection has been dropped, so the next request opens another, which now gets no
  // greeting.
  greets = false
  await expect(ask('a')).rejects.toThrow('Gateway WS connect timeout')
})

test('the token stays here while the service process isn’t connected: a stranger may hold the port', async () => {
  const ask = createTransport()
  // One `false` stops the transport at its first check, before it opens a socket.
  isConnected.push(false)
  await expect(ask('a')).rejects.toThrow('Gateway not connected')
  // The first check passes and the socket opens; the second, after the greeting, fails just before
  // the token would be sent.
  isConnected.push(true, false)
  await expect(ask('a')).rejects.toThrow('Gateway not connected')
  expect(tokens).toEqual([])
  // The list is empty again, so both checks pass. This also shows that a failed attempt doesn't
  // block later ones.
  expect(await ask('a')).toMatchObject({ success: true })
})
