import { createServer, type AddressInfo, type LookupFunction, type Server } from 'node:net'
import { createPublicKey, verify } from 'node:crypto'
import { once } from 'node:events'
import { afterEach, expect, test, vi } from 'vitest'
import { WebSocketServer, type WebSocket } from 'ws'
import { generateIdentity } from './device-identity'
import { connectGatewaySocket, GatewayStartingError, probeGatewayReady } from './gateway-socket'

type Frame = Record<string, unknown> & { id: string; params: Record<string, unknown> }

const servers: (Server | WebSocketServer)[] = []
afterEach(() => {
  for (const server of servers.splice(0)) {
    if (server instanceof WebSocketServer) for (const client of server.clients) client.terminate()
    server.close()
  }
})

const challenge = { type: 'event', event: 'connect.challenge', payload: { nonce: 'n-1' } }

/** A gateway that greets with these frames and answers the connect request as told. */
async function gateway(
  greeting: unknown[],
  answer: (frame: Frame, socket: WebSocket) => unknown[] = () => [],
) {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1', path: '/ws' })
  servers.push(server)
  server.on('connection', socket => {
    const say = (frame: unknown) => socket.send(typeof frame === 'string' ? frame : JSON.stringify(frame))
    socket.on('message', (data: Buffer) => answer(JSON.parse(data.toString()) as Frame, socket).forEach(say))
    greeting.forEach(say)
  })
  await once(server, 'listening')
  return (server.address() as AddressInfo).port
}

type Options = Parameters<typeof connectGatewaySocket>[0]
const connect = (port: number, options: Partial<Options> = {}) =>
  connectGatewaySocket({
    port,
    deviceIdentity: undefined,
    getToken: async () => 'secret',
    onMessage: () => {},
    signal: new AbortController().signal,
    ...options,
  })

test('the application signs nine fields, and hears everything that comes after the challenge', async () => {
  const identity = generateIdentity()
  const onMessage = vi.fn<(message: unknown) => void>()
  let asked: Frame | undefined
  const port = await gateway(['no json', { type: 'hello' }, challenge, challenge], frame => {
    asked = frame
    return [
      { type: 'res', id: frame.id, ok: true },
      { type: 'event', event: 'chat' },
    ]
  })
  const socket = await connect(port, { deviceIdentity: identity, onMessage, platform: 'linux' })
  await vi.waitFor(() => expect(onMessage).toHaveBeenLastCalledWith({ type: 'event', event: 'chat' }))
  expect(onMessage.mock.calls).toEqual([[{ type: 'hello' }], [challenge], [{ type: 'event', event: 'chat' }]])

  const device = asked?.params['device'] as Record<string, string>
  expect(asked?.params).toMatchObject({
    minProtocol: 3,
    maxProtocol: 4,
    client: { id: 'gateway-client', mode: 'ui', platform: 'linux' },
    auth: { token: 'secret' },
    device: { id: identity.deviceId, nonce: 'n-1' },
  })
  const signed = `v2|${identity.deviceId}|gateway-client|ui|operator|operator.admin|${device['signedAt']}|secret|n-1`
  const signature = Buffer.from(device['signature'] ?? '', 'base64url')
  expect(verify(null, Buffer.from(signed), createPublicKey(identity.publicKeyPem), signature)).toBe(true)
  socket.terminate()
})

const nobody = { type: 'event', event: 'connect.challenge', payload: {} }
type Failure = string | typeof GatewayStartingError
test.each<[string, unknown[], Parameters<typeof gateway>[1], Failure, Partial<Options>?]>([
  [
    'says nothing',
    [],
    undefined,
    'Timed out waiting for connect.challenge from Gateway',
    { challengeTimeoutMs: 100 },
  ],
  ['sends no nonce', [nobody], undefined, 'Gateway connect.challenge missing nonce'],
  ['never answers', [challenge], undefined, 'Connect handshake timeout', { connectTimeoutMs: 100 }],
  [
    'refuses us',
    [challenge],
    ({ id }) => [{ type: 'res', id, ok: false, error: { message: 'token mismatch' } }],
    'token mismatch',
  ],
  [
    'is still starting',
    [challenge],
    ({ id }) => [{ type: 'res', id, ok: false, error: { message: 'retry shortly', retryable: true } }],
    GatewayStartingError,
  ],
  [
    'refuses us as JSON-RPC does',
    [challenge],
    ({ id }) => [{ jsonrpc: '2.0', id, error: { message: 'token expired' } }],
    'token expired',
  ],
  [
    'hangs up',
    [challenge],
    (_, socket) => (socket.close(1000, 'busy'), []),
    'WebSocket closed before handshake: busy',
  ],
])(
  'a gateway that %s fails the connection with a fitting message',
  async (_, greeting, answer, message, limits) => {
    await expect(connect(await gateway(greeting, answer), limits)).rejects.toThrow(message)
  },
)

test('a gateway that answers as JSON-RPC does lets us in', async () => {
  const port = await gateway([challenge], ({ id }) => [{ jsonrpc: '2.0', id, result: {} }])
  const socket = await connect(port, { connectTimeoutMs: 1000 })
  expect(socket.readyState).toBe(socket.OPEN)
  socket.terminate()
})

test('an aborted attempt closes its connection', async () => {
  const giveUp = new AbortController()
  const port = await gateway([challenge], (_, socket) => {
    giveUp.abort(new Error('stopped'))
    socket.once('close', () => closed())
    return []
  })
  let closed = () => {}
  const isClosed = new Promise<void>(resolve => (closed = resolve))
  await expect(connect(port, { signal: giveUp.signal })).rejects.toThrow('stopped')
  await isClosed
})

test('only the address of localhost at which the gateway listens is asked', async () => {
  const port = await gateway([challenge], frame => [{ type: 'res', id: frame.id, ok: true }])
  const lookup = vi.fn<LookupFunction>((_host, _options, answer) => answer(null, '127.0.0.1', 4))
  await connect(port, { lookup })
  expect(lookup.mock.calls.map(([, { family }]) => family)).toEqual([4])
})

test('only a gateway that greets is ready', async () => {
  expect(await probeGatewayReady(await gateway([{ type: 'hello' }, challenge]))).toBe(true)
  expect(await probeGatewayReady(await gateway([{ type: 'hello' }]), 100)).toBe(false)

  const mute = createServer(() => {}).listen(0, '127.0.0.1')
  servers.push(mute)
  await once(mute, 'listening')
  expect(await probeGatewayReady((mute.address() as AddressInfo).port, 100)).toBe(false)
})
