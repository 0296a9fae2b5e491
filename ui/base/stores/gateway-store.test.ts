import { beforeEach, expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { addGatewayListener } from './gateway-listeners'
import { useGatewayStore } from './gateway-store'

/** The service process behind the bridge: each path or gateway method answers what the test gives. */
const answers = new Map<string, unknown>()
const asked: string[] = []
const hear = new Map<string, (value: unknown) => void>()
const ipc = {
  async invoke(channel: string, call: { path: string } | string) {
    const question = typeof call === 'string' ? call : call.path
    asked.push(question)
    const answer = await answers.get(question)
    return channel === 'gateway:rpc' ? answer : { ok: true, data: { status: 200, ok: true, json: answer } }
  },
  on(event: string, listener: (value: unknown) => void) {
    expect(hear.has(event)).toBe(false)
    hear.set(event, listener)
    return () => undefined
  },
}
vi.stubGlobal('window', { bridge: { ipc }, localStorage })

const store = () => useGatewayStore.getState()
const tell = (event: string, value: unknown) => hear.get(`gateway:${event}`)?.(value)
const interrupted = vi.fn<(reason: string) => void>()
const channelStatus = vi.fn<(type: string, status: string) => void>()
addGatewayListener({ interrupted, channelStatus })

const OK = { success: true }
const phone = { requestId: 'r1', deviceId: 'phone', scopes: ['operator.read', 7] }
const tablet = { requestId: 'r2', deviceId: 'tablet' }
const stopped = { state: 'stopped', port: 18789 }

/** An answer that comes when the test says so. */
function later(question: string) {
  let settle: (answer: unknown) => void = () => undefined
  answers.set(question, new Promise(resolve => (settle = resolve)))
  return settle
}

beforeEach(() => {
  answers.clear()
  answers.set('device.pair.list', { ...OK, result: { pending: [] } })
  useGatewayStore.setState({
    ...{ status: { state: 'stopped', port: 18789 }, isInitialized: false, lastError: '' },
    pendingDevicePairings: [],
  })
  asked.length = 0
  interrupted.mockClear()
})

test('simultaneous callers ask for the status once; after a failure the next caller asks again', async () => {
  answers.set('/api/gateway/status', { success: false, error: 'no such route' })
  await Promise.all([store().init(), store().init()])
  expect(asked).toEqual(['/api/gateway/status'])
  expect(store()).toMatchObject({ status: stopped, isInitialized: false, lastError: 'no such route' })
  answers.set('/api/gateway/status', { state: 'running', port: 18790 })
  await store().init()
  expect(store()).toMatchObject({ status: { state: 'running', port: 18790 }, isInitialized: true })
})

test('a status event that arrives before the requested status isn’t replaced by it', async () => {
  const answer = later('/api/gateway/status')
  const begun = store().init()
  tell('status-changed', { state: 'running', port: 18789 })
  answer({ state: 'starting', port: 18789 })
  await begun
  expect(store().status.state).toBe('running')
})

test('a start that fails after the user has stopped the gateway changes nothing', async () => {
  const answer = later('/api/gateway/start')
  const starting = store().start()
  expect(store().status.state).toBe('starting')
  answers.set('/api/gateway/stop', OK)
  await store().stop()
  answer({ success: false, error: 'Error: launch failed' })
  await starting
  expect(store()).toMatchObject({ status: stopped, lastError: '' })
})

test('a failed restart gives its reason, also to the work that it has interrupted', async () => {
  answers.set('/api/gateway/restart', { success: false, error: 'Error: launch failed' })
  await store().restart()
  expect(store()).toMatchObject({
    status: { state: 'error', error: 'launch failed' },
    lastError: 'launch failed',
  })
  expect(interrupted).toHaveBeenLastCalledWith(
    'The answer was interrupted: the gateway could not be restarted (launch failed).',
  )
  tell('status-changed', { state: 'error', port: 1, error: 'Failed to reconnect after maximum attempts' })
  expect(interrupted).toHaveBeenLastCalledWith(
    'The answer was interrupted: the gateway has failed (The connection to the gateway could not be restored). Try again later.',
  )
  tell('error', { message: '' })
  expect(store().lastError).toBe('Gateway error')
  expect(interrupted).toHaveBeenLastCalledWith(
    'The answer was interrupted: the connection to the gateway has failed. Try again later.',
  )
})

test('a device that asks while the others are being listed isn’t lost', async () => {
  const answer = later('device.pair.list')
  const loading = store().loadPendingDevicePairings()
  tell('notification', { method: 'device.pair.requested', params: tablet })
  answers.set('device.pair.list', { ...OK, result: { pending: [tablet, phone, { deviceId: 'x' }] } })
  answer({ ...OK, result: { pending: [phone] } })
  await loading
  expect(store().pendingDevicePairings).toEqual([tablet, { ...phone, scopes: ['operator.read'] }])

  answers.set('device.pair.approve', { success: false, error: 'Error: Gateway not connected' })
  await expect(store().approveDevicePairing('r2')).rejects.toThrow(/^Gateway not connected$/)
  expect(store().pendingDevicePairings).toHaveLength(2)
  answers.set('device.pair.reject', { ...OK, result: {} })
  await store().rejectDevicePairing('r2')
  tell('notification', { method: 'device.pair.resolved', params: { requestId: 'r1' } })
  expect(store().pendingDevicePairings).toEqual([])
})

test.each([
  [{ channelId: 'telegram', status: 'running' }, 'connected'],
  [{ channelId: 'telegram', status: 'odd' }, 'disconnected'],
])('a channel that reports %o is %s', (event, status) => {
  tell('channel-status', event)
  expect(channelStatus).toHaveBeenLastCalledWith('telegram', status)
})
