import { spawn } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { GatewayStatus } from '../contract/gateway-status'
import { EARLIER_RUNTIME } from '../scripts/build'
import { isAlive } from '../shell/is-alive'
import { setMoods, type Moods } from '../standins/runtime/moods'
import { expect, test as base, type Application } from './application'
import { callHostApi } from './host-api'

/** The agent runtime's gateway, as a local program reaches it. */
class Gateway {
  constructor(private readonly application: Application) {}

  async ask(action: 'start' | 'stop' | 'restart'): Promise<{ success: boolean; error?: string }> {
    return (await callHostApi('POST', `gateway/${action}`)) as { success: boolean }
  }

  status = async () => (await callHostApi('GET', 'gateway/status')) as GatewayStatus

  async becomes(state: GatewayStatus['state']): Promise<GatewayStatus> {
    await expect.poll(async () => (await this.status()).state, { intervals: [50] }).toBe(state)
    return this.status()
  }

  /** Makes the gateway misbehave from its next launch on. */
  isTroubledBy = (moods: Partial<Moods>) => setMoods(moods, join(this.application.home, 'tmp'))

  configure(config: object): void {
    mkdirSync(join(this.application.home, '.openclaw'), { recursive: true })
    writeFileSync(join(this.application.home, '.openclaw', 'openclaw.json'), JSON.stringify(config))
  }
}

const test = base.extend<{ gateway: Gateway }>({
  gateway: async ({ application }, use) => {
    await application.start()
    await use(new Gateway(application))
  },
})

/** Whether anything listens at the gateway's port. */
const answers = () =>
  fetch('http://127.0.0.1:18789/').then(
    () => true,
    () => false,
  )

test('the gateway runs when it is asked to, comes back when it dies, and ends with the application even if it hangs', async ({
  application,
  gateway,
}) => {
  const { gatewayToken } = JSON.parse(application.read('config/Kelvane/settings.json')) as {
    gatewayToken: string
  }
  gateway.isTroubledBy({ lines: [`Dashboard: http://127.0.0.1:18789/?token=${gatewayToken}`] })
  expect(await gateway.ask('start')).toEqual({ success: true })
  const first = await gateway.status()
  expect(first).toMatchObject({ state: 'running', port: 18789 })
  await expect.poll(() => application.log()).toContain('Gateway start requested (port=18789)')
  await expect.poll(() => application.log()).toContain('--token [redacted]')
  await expect.poll(() => application.crashLog()).toContain('?token=[redacted]')
  expect(application.log() + application.crashLog()).not.toContain(gatewayToken)

  process.kill(first.pid ?? 0, 'SIGKILL')
  await gateway.becomes('reconnecting')
  const second = await gateway.becomes('running')
  expect(isAlive(second.pid)).toBe(true)

  // Restarts that come too soon change nothing, but never leave the gateway stopped.
  for (let click = 0; click < 3; click++) expect(await gateway.ask('restart')).toEqual({ success: true })
  const third = await gateway.becomes('running')
  expect(third.pid).not.toBe(second.pid)
  expect(isAlive(second.pid)).toBe(false)

  process.kill(third.pid ?? 0, 'SIGSTOP')
  await application.quit()
  await expect.poll(() => isAlive(third.pid)).toBe(false)
})

test('a stop during a launch leaves the gateway stopped', async ({ gateway }) => {
  gateway.isTroubledBy({ startMs: 1500 })
  for (const pauseMs of [0, 200, 600, 1200, 1900]) {
    const started = gateway.ask('start')
    await new Promise(resolve => setTimeout(resolve, pauseMs))
    expect(await gateway.ask('stop')).toEqual({ success: true })
    expect(await started).toEqual({ success: true })
    expect(await gateway.status()).toMatchObject({ state: 'stopped' })
  }
  await new Promise(resolve => setTimeout(resolve, 3000))
  expect(await answers()).toBe(false)
  expect(await gateway.status()).toMatchObject({ state: 'stopped' })
})

test('a configuration that the runtime refuses is repaired, and nothing is lost that was saved since', async ({
  application,
  gateway,
}) => {
  const config = () => JSON.parse(application.read('.openclaw/openclaw.json')) as object
  gateway.configure({ colour: 'blue', session: { idleMinutes: 5 } })
  expect(await gateway.ask('start')).toEqual({ success: true })
  await expect
    .poll(() => application.log())
    .toContain('Detected invalid OpenClaw config during Gateway startup; running doctor repair before retry')
  expect(config()).toMatchObject({ session: { reset: { mode: 'idle', idleMinutes: 5 } } })
  expect(config()).not.toHaveProperty('colour')

  gateway.configure({ ...config(), colour: 'red', browser: { enabled: false } })
  expect(await gateway.ask('restart')).toEqual({ success: true })
  expect(config()).toMatchObject({ browser: { enabled: false } })
  expect(config()).not.toHaveProperty('colour')
})

test('what is deleted while the gateway is stopped stays deleted', async ({ application, gateway }) => {
  const read = () => application.read('.openclaw/openclaw.json')
  const providers = () => (JSON.parse(read()) as { models?: { providers?: object } }).models?.providers ?? {}
  await gateway.ask('start')
  const atFirst = read()
  const at = new Date().toISOString()
  const ids = Array.from({ length: 9 }, (_, index) => `custom-${index}`)
  for (const id of ids) {
    const account = {
      id,
      vendorId: 'custom',
      label: id,
      authMode: 'api_key',
      enabled: true,
      isDefault: false,
    }
    const model = { baseUrl: 'http://127.0.0.1:9/v1', apiProtocol: 'openai-completions', model: 'm' }
    const body = { account: { ...account, ...model, createdAt: at, updatedAt: at }, apiKey: 'sk-1' }
    expect(await callHostApi('POST', 'provider-accounts', body)).toMatchObject({ success: true })
  }
  await expect.poll(() => application.read('.openclaw/openclaw.json.last-good')).toBe(read())
  await gateway.ask('stop')
  // What the runtime itself changes leaves a copy of the former file.
  writeFileSync(join(application.home, '.openclaw/openclaw.json.bak'), atFirst)
  for (const id of ids.slice(1)) await callHostApi('DELETE', `provider-accounts/${id}`)
  expect(Object.keys(providers())).toHaveLength(1)
  await gateway.ask('start')
  expect(Object.keys(providers())).toHaveLength(1)
})

test('a gateway that starts again within its process is found again, or brought back if it can’t', async ({
  application,
  gateway,
}) => {
  await gateway.ask('start')
  const { pid } = await gateway.status()
  const config = JSON.parse(application.read('.openclaw/openclaw.json')) as { gateway: object }
  gateway.configure({ ...config, gateway: { ...config.gateway, port: 18789 } })
  await gateway.becomes('reconnecting')
  expect(await gateway.becomes('running')).toMatchObject({ pid })

  gateway.isTroubledBy({ restartFailure: 'EADDRINUSE' })
  gateway.configure(config)
  await gateway.becomes('reconnecting')
  expect((await gateway.becomes('running')).pid).not.toBe(pid)
})

test('a gateway gets its time to end, also when the application quits', async ({ application, gateway }) => {
  gateway.isTroubledBy({ endMs: 3000 })
  await gateway.ask('start')
  await gateway.ask('restart')
  await application.quit()
  const ends = application.log().match(/Gateway process exited.*|force-killing/g)
  expect(ends).toEqual(Array(2).fill('Gateway process exited (code=0, expected=yes)'))
})

test('a proxy that is saved while the gateway starts reaches the gateway, and saving it doesn’t take longer', async ({
  application,
  gateway,
}) => {
  gateway.isTroubledBy({ startMs: 1500 })
  const started = gateway.ask('start')
  await expect.poll(() => application.log()).toContain('Gateway process started')
  const proxy = { proxyEnabled: true, proxyServer: 'http://127.0.0.1:9' }
  expect(await callHostApi('PUT', 'settings', proxy)).toEqual({ success: true })
  expect(await gateway.status()).toMatchObject({ state: 'starting' })
  await started
  await expect.poll(() => application.log()).toContain('proxy=http=http://127.0.0.1:9')
})

test('a bot that is saved while the gateway starts is connected, though an earlier runtime misses the change', async ({
  application,
  gateway,
}) => {
  await application.quit()
  await application.start({ TERNWICK_REPO_ROOT: EARLIER_RUNTIME })
  const save = (accountId: string) => {
    const config = { botToken: `12:${accountId}`, allowedUsers: '7' }
    return callHostApi('POST', 'channels/config', { channelType: 'telegram', config, accountId })
  }
  await save('default')
  gateway.isTroubledBy({ startMs: 1500 })
  const started = gateway.ask('start')
  await expect.poll(() => application.log()).toContain('Gateway process started')
  await save('sales')
  await started
  const { connectedAt } = await gateway.status()
  const connected = { status: 'connected' }
  await expect
    .poll(() => callHostApi('GET', 'channels/accounts'))
    .toMatchObject({ channels: [{ channelType: 'telegram', accounts: [connected, connected] }] })
  expect(await gateway.status()).toMatchObject({ connectedAt })
})

test('a program that holds the gateway’s port is ended, but not when there is no runtime to start', async ({
  application,
}) => {
  const code = `require('node:net').createServer().listen(18789, '127.0.0.1')`
  const stranger = spawn(process.execPath, ['-e', code])
  try {
    const empty = join(application.home, 'empty')
    mkdirSync(empty)
    await application.start({ TERNWICK_REPO_ROOT: empty })
    const gateway = new Gateway(application)
    expect((await gateway.ask('start')).error).toContain('OpenClaw package not found at')
    expect(await gateway.status()).toMatchObject({ state: 'error' })
    expect(stranger.exitCode ?? stranger.signalCode).toBeNull()
    await application.quit()

    await application.start()
    expect(await gateway.ask('start')).toEqual({ success: true })
    expect(stranger.signalCode).toBe('SIGTERM')
  } finally {
    stranger.kill()
  }
})
