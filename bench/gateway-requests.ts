import './our-shell'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { WebSocket } from 'ws'
import { report } from './report'

const REQUESTS = 5000
const AT_ONCE = 1000

/** A gateway in a process of its own, which lets everybody in and answers every request but "silence". */
const GATEWAY = `
import { WebSocketServer } from 'ws'
const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
server.on('listening', () => console.log(server.address().port))
server.on('connection', socket => {
  socket.send(JSON.stringify({ type: 'event', event: 'connect.challenge', payload: { nonce: 'n' } }))
  socket.on('message', data => {
    const { id, method, params } = JSON.parse(data)
    if (method !== 'silence') socket.send(JSON.stringify({ type: 'res', id, ok: true, payload: params }))
  })
})
`

/** What a request to the gateway costs beside the same frames on a bare WebSocket; and whether its timer is cleared. */
export default async function gatewayRequests(): Promise<void> {
  const { GatewayManager } = await import('../service/gateway/manager')
  const gateway = spawn(process.execPath, ['--input-type=module', '-e', GATEWAY], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const [printed] = (await once(gateway.stdout, 'data')) as [Buffer]
  const port = Number(printed.toString())
  // `listeners` can't tell who listens at the port, so the manager takes any server that answers for the gateway.
  const manager = new GatewayManager([], undefined, {
    port,
    requireRuntime: () => {},
    system: {
      run: async () => ({ code: 1, stdout: '', stderr: '', timedOut: false }),
      listeners: async () => undefined,
      kill: () => {},
    },
  })
  await manager.start()
  const bare = new WebSocket(`ws://127.0.0.1:${port}`)
  await once(bare, 'message')

  const params = { sessionKey: 'agent:main:main', message: 'How many sensors are left?' }
  const echo = async (id: number) => {
    bare.send(JSON.stringify({ type: 'req', id: String(id), method: 'echo', params }))
    await once(bare, 'message')
  }
  const request = () => manager.rpc('echo', params)
  // Both ways are warmed up, and measured in turns: the machine does other work too.
  const times = { request: 0, echo: 0 }
  for (let round = 0; round < 6; round++) {
    const [requests, echoes] = [await timeOf(request), await timeOf(echo)]
    if (round === 0) continue
    times.request += requests
    times.echo += echoes
  }
  const ratio = times.request / times.echo
  console.log(`A request takes ${ratio.toFixed(2)} times as long as its frames alone (aim: under 1.5)`)
  if (ratio >= 1.5) process.exitCode = 1

  const timers = () => process.getActiveResourcesInfo().filter(name => name === 'Timeout').length
  const before = timers()
  const begun = performance.now()
  const all = (count: number, ask: () => Promise<unknown>) =>
    Promise.allSettled(Array.from({ length: count }, ask))
  await all(AT_ONCE, request)
  const answered = performance.now() - begun
  await all(AT_ONCE, () => manager.rpc('silence', params, 500))
  report(
    `${AT_ONCE} requests at once`,
    answered,
    ['one after another', (times.request / 5 / REQUESTS) * AT_ONCE],
    1000,
  )
  console.log(`${timers() - before} of them are left, answered or not`)
  if (timers() !== before) process.exitCode = 1

  bare.terminate()
  await manager.stop()
  gateway.kill()
}

async function timeOf(work: (index: number) => Promise<unknown>): Promise<number> {
  const begun = performance.now()
  for (let index = 0; index < REQUESTS; index++) await work(index)
  return performance.now() - begun
}
