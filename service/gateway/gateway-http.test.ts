import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as delay } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import { requestGatewayHttp } from './gateway-http'

test('an answer of the gateway has to begin in time, but may take longer', async () => {
  const server = createServer(async ({ url }, response) => {
    if (url === '/mute') return
    response.write('first, ')
    await delay(1500)
    response.end('last')
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const gateway = { getStatus: () => ({ state: 'running', port }) as const, isConnected: () => true }
  const ask = (path: string) => requestGatewayHttp(gateway, { path, timeoutMs: 1000 })
  await Promise.all([
    expect(ask('/slow')).resolves.toMatchObject({ text: 'first, last' }),
    expect(ask('/mute')).rejects.toThrow('timeout'),
  ])
})
