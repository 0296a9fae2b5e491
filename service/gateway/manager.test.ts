import type { UtilityProcess } from 'electron'
import { EventEmitter, once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { PassThrough } from 'node:stream'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import type { GatewayStatus } from '#contract/gateway-status'
import type { StoredSettings } from '../core/settings'
import type { ProviderEnv } from './launch/launch-context'
import { GatewayManager } from './manager'

/** The computer's clock, as the modules that are imported below read it. */
const clock = vi.hoisted(() => {
  const { now } = Date
  const clock = { lateMs: 0 }
  Date.now = () => now() - clock.lateMs
  return clock
})

const home = mkdtempSync(join(tmpdir(), 'gateway-'))
beforeAll(() => {
  vi.stubEnv('HOME', home)
  vi.stubEnv('XDG_CONFIG_HOME', home)
})
afterAll(() => {
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true, maxRetries: 5 }) // the log is still being written
})

interface Request {
  id: string
  method: string
  params?: { auth?: { token?: string } }
}

/** A gateway inside this process that behaves like one in a process of its own. */
class FakeGateway extends EventEmitter {
  static port = 0
  /** Why the gateway refuses every connection. */
  static refusal = ''
  /** How often the gateway refuses to reload its credentials. */
  static reloadRefusals = 0
  /** The token that the latest client has sent. */
  static heardToken: unknown
  pid: number | undefined
  readonly stdout = new PassThrough()
  readonly stderr = new PassThrough()
  /** The gateway ends only by force. */
  isStubborn = false
  #server: WebSocketServer | undefined

  constructor(pid: number) {
    super()
    setTimeout(() => {
      this.pid = pid
      this.emit('spawn')
      this.#server = new WebSocketServer({ port: FakeGateway.port, host: '127.0.0.1' })
      this.#server.on('connection', socket => {
        const say = (frame: object) => socket.send(JSON.stringify(frame))
        say({ type: 'event', event: 'connect.challenge', payload: { nonce: 'n' } })
        socket.on('message', (data: Buffer) => {
          const { id, method, params } = JSON.parse(data.toString()) as Request
          if (method === 'connect') FakeGateway.heardToken = params?.auth?.token
          if (method === 'connect' && FakeGateway.refusal)
            return say({ type: 'res', id, ok: false, error: FakeGateway.refusal })
          if (method === 'secrets.reload' && FakeGateway.reloadRefusals-- > 0)
            return say({ type: 'res', id, ok: false, error: 'busy' })
          if (method !== 'silence') say({ type: 'res', id, ok: true, payload: method })
        })
      })
    }, 5)
  }

  hearSigterm(): void {
    if (!this.isStubborn) setTimeout(() => this.end(0), 5)
  }

  get listens(): boolean {
    return Boolean(this.#server?.address())
  }

  cutConnections(): void {
    this.#server?.clients.forEach(client => client.terminate())
  }

  end(code: number | null): void {
    this.fallSilent()
    this.emit('exit', code)
    this.pid = undefined
  }

  /** Closes the gateway's connections and frees its port before the exit is told. */
  fallSilent(): void {
    this.cutConnections()
    this.#server?.close()
  }
}

let gateways: FakeGateway[]
let signals: string[]
let states: GatewayStatus['state'][]
let manager: GatewayManager
let storedToken: string
let loadKeys: () => Promise<ProviderEnv>
let configFault: string | undefined

beforeEach(async () => {
  const free = createServer().listen(0, '127.0.0.1')
  await once(free, 'listening')
  FakeGateway.port = (free.address() as AddressInfo).port
  free.close()
  gateways = []
  signals = []
  states = []
  storedToken = 'secret'
  configFault = undefined
  loadKeys = async () => ({ providerEnv: {}, loadedProviderKeyCount: 0 })
  manager = new GatewayManager([], () => loadKeys(), {
    port: FakeGateway.port,
    fork: () => {
      gateways.push(new FakeGateway(gateways.length + 1))
      return gateways.at(-1) as unknown as UtilityProcess
    },
    system: {
      run: async () => ({ code: 1, stdout: '', stderr: '', timedOut: false }),
      listeners: async () => gateways.flatMap(({ listens, pid }) => (listens && pid) || []),
      kill: (pid, signal) => {
        signals.push(`${signal} ${pid}`)
        if (signal === 'SIGTERM') gateways[pid - 1]?.hearSigterm()
        if (signal === 'SIGKILL') gateways[pid - 1]?.fallSilent()
      },
    },
    repairConfig: async () => false,
    findConfigFault: async () => configFault,
    getSettings: async () => ({ gatewayToken: storedToken }) as StoredSettings,
    requireRuntime: () => {},
    prepareLaunch: async (_port, settings) => ({
      openclawDir: '',
      entryScript: '',
      gatewayArgs: [],
      forkEnv: { OPENCLAW_GATEWAY_TOKEN: settings.gatewayToken },
      channels: [],
      summary: '',
    }),
  })
  manager.on('status', ({ state }) => states.push(state))
})
afterEach(() => manager.stop())

test('a gateway is launched and answers; a stop ends it, and the requests that wait for it', async () => {
  await Promise.all([manager.start(), manager.start()])
  expect(gateways).toHaveLength(1)
  expect(manager.getStatus()).toMatchObject({ state: 'running', pid: 1 })
  expect(await manager.rpc('hello')).toBe('hello')
  await expect(manager.rpc('silence', {}, 10)).rejects.toThrow('RPC timeout: silence')

  const unanswered = manager.rpc('silence').catch(String)
  await manager.stop()
  expect(await unanswered).toBe('Error: Gateway stopped')
  expect(gateways[0]?.pid).toBeUndefined()
  expect(manager.getStatus()).toEqual({ state: 'stopped', port: FakeGateway.port, reconnectAttempts: 0 })
  await expect(manager.rpc('hello')).rejects.toThrow('Gateway not connected')
})

test('a gateway is also launched when the accounts at model providers can’t be read', async () => {
  loadKeys = () => Promise.reject(new Error('EACCES'))
  await manager.start()
  expect(manager.isConnected()).toBe(true)
})

test('a gateway that dies fails what waits for its answer, and is brought back, also when the clock is set back meanwhile', async () => {
  await manager.start()
  const unanswered = manager.rpc('silence').catch(String)
  gateways[0]?.end(null)
  expect(await unanswered).toBe('Error: Gateway not connected')
  await vi.waitFor(() => expect(manager.getStatus().state).toBe('reconnecting'))
  clock.lateMs = 3_600_000
  await vi.waitFor(() => expect(manager.getStatus()).toMatchObject({ state: 'running', pid: 2 }), 5000)
  clock.lateMs = 0
  expect(states).toEqual([
    'starting',
    'starting',
    'running',
    'stopped',
    'reconnecting',
    'starting',
    'starting',
    'running',
  ])
})

test('a gateway is asked to read a new key, once more while it is busy, and gets no signal', async () => {
  await manager.start()
  FakeGateway.reloadRefusals = 1
  const rpc = vi.spyOn(manager, 'rpc')
  manager.debouncedReload('a new key')
  await vi.waitFor(() => expect(rpc).toHaveBeenCalledTimes(2), 5000)
  expect(await rpc.mock.results[1]?.value).toBe('secrets.reload')
  expect([signals, manager.getStatus()]).toEqual([[], expect.objectContaining({ state: 'running', pid: 1 })])
})

test('a lost connection is made again with the token that the gateway knows', async () => {
  await manager.start()
  storedToken = 'new'
  gateways[0]?.cutConnections()
  await vi.waitFor(() => expect(states.slice(-2)).toEqual(['starting', 'running']), 5000)
  expect(manager.getStatus().pid).toBe(1)
  expect(FakeGateway.heardToken).toBe('secret')
  await manager.stop()
  await manager.start()
  expect(FakeGateway.heardToken).toBe('new')
})

test('a stop finds a gateway that has just died', async () => {
  await manager.start()
  gateways[0]?.end(null)
  const begun = Date.now()
  await manager.stop()
  expect(Date.now() - begun).toBeLessThan(4000)
  expect(manager.getStatus().state).toBe('stopped')
})

test.each([0, 3, 30, 230])('a stop %i ms after the start leaves nothing behind', async pauseMs => {
  const start = manager.start()
  await new Promise(resolve => setTimeout(resolve, pauseMs))
  await manager.stop()
  await start
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(manager.getStatus().state).toBe('stopped')
  expect(gateways.filter(({ pid }) => pid !== undefined)).toEqual([])
  expect(states).not.toContain('error')
})

test('the late end of a gateway that had to be forced does not touch the next one', async () => {
  await manager.start()
  const former = gateways[0] as FakeGateway
  former.isStubborn = true
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const stop = manager.stop()
  await vi.advanceTimersByTimeAsync(14_000)
  expect(signals).toEqual(['SIGTERM 1'])
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  await stop
  expect(signals).toEqual(['SIGTERM 1', 'SIGKILL 1'])

  await manager.start()
  former.end(null)
  await new Promise(resolve => setTimeout(resolve, 10))
  expect(manager.getStatus()).toMatchObject({ state: 'running', pid: 2 })
  await manager.stop()
  expect(gateways[1]?.pid).toBeUndefined()
})

test('a gateway that refuses our connection is not left running', async () => {
  FakeGateway.refusal = 'no'
  await expect(manager.start()).rejects.toThrow('"no"')
  expect(manager.getStatus()).toMatchObject({ state: 'error', error: 'Error: "no"' })
  expect(gateways[0]?.pid).toBeUndefined()
  FakeGateway.refusal = ''
  await manager.start()
  expect(gateways).toHaveLength(2)
})

test('a stop also waits for a gateway that a failed start is ending', async () => {
  FakeGateway.refusal = 'no'
  manager.on('status', () => gateways.forEach(gateway => (gateway.isStubborn = true)))
  const start = manager.start()
  await vi.waitFor(() => expect(signals).toEqual(['SIGTERM 1']))
  setTimeout(() => gateways[0]?.end(0), 50)
  await manager.stop()
  expect(gateways[0]?.pid).toBeUndefined()
  await start
  FakeGateway.refusal = ''
})

test('a refused configuration is named as the fault, and isn’t tried again by itself', async () => {
  FakeGateway.refusal = 'invalid config'
  configFault = 'The agent runtime refuses "channels.telegram" in openclaw.json: farbe'
  await expect(manager.restart('a change')).rejects.toThrow(`Gateway startup failed: ${configFault}`)
  expect(manager.getStatus().state).toBe('error')
  FakeGateway.refusal = ''
  await manager.start()
  expect(manager.getStatus().state).toBe('running')
})

test('a port that a program of somebody else holds is named as the fault, and nothing is launched', async () => {
  configFault = 'a line that the launch would have mended'
  const stranger = createServer(socket => socket.destroy()).listen(FakeGateway.port, '127.0.0.1')
  await once(stranger, 'listening')
  const fault = `Another program holds port ${FakeGateway.port}`
  await expect(manager.start()).rejects.toThrow(fault)
  expect(manager.getStatus()).toMatchObject({ state: 'error', error: `Error: ${fault}` })
  expect(gateways).toHaveLength(0)
  stranger.close()
})

test('a listener that answers a status with a stop has the last word', async () => {
  manager.once('status', () => void manager.stop())
  await manager.start()
  await vi.waitFor(() => expect(states).toEqual(['starting', 'stopped']))
  expect(manager.getStatus().state).toBe('stopped')
})
