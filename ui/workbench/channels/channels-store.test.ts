/*
 * Tests the channels store against a faked service: reconnecting after a loss, hiding what was
 * deleted, refused deletions, and binding agents to accounts. Each test sets what the service
 * answers through `refusal` and `listed`, and then looks at the store's channels or at the
 * recorded `calls`. Timers are faked, so that pauses of minutes pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeService } from '../../base/cloud/fake-page'
import { tellGatewayListeners } from '../../base/stores/gateway-listeners'
import { useChannelsStore } from './channels-store'

/** Requests to the gateway and to the local HTTP API. */
const calls: string[] = []
/**
 * When set, every writing request of the HTTP API is refused with these words.
 */
let refusal: string | undefined
/** The list of accounts. While the gateway hangs, it doesn't arrive. */
let listed: unknown = new Promise(() => undefined)
fakeService(({ method, path }) => {
  calls.push(method === 'RPC' ? path : `${method} ${path}`)
  // Calls to the gateway always fail, so the tests of connecting and disconnecting show what the
  // store does regardless of success.
  if (method === 'RPC') throw new Error('not now')
  if (method === 'GET') return listed
  return refusal ? { success: false, error: refusal } : { success: true }
})

const store = () => useChannelsStore.getState()
const account = (accountId: string) => ({ accountId, name: accountId })
const tell = (status: 'connected' | 'disconnected') => tellGatewayListeners.channelStatus('telegram', status)

beforeEach(() => {
  vi.useFakeTimers()
  calls.length = 0
  refusal = undefined
  listed = new Promise(() => undefined)
  const channel = {
    channelType: 'telegram',
    defaultAccountId: 'default',
    status: 'connected',
    accounts: [account('default'), account('night')],
  }
  // This replaces the channels only. What the store keeps in its closure, such as deletions and
  // disconnected channels, carries over from test to test.
  useChannelsStore.setState({ channels: [channel] as never })
})
afterEach(() => void vi.useRealTimers())

test('a lost connection is made again after ever longer pauses, unless the user has ended it', async () => {
  const pauses: number[] = []
  for (let i = 0; i < 7; i++) {
    tell('disconnected')
    // A second report during the pause must neither plan another attempt nor lengthen the pause.
    tell('disconnected')
    const start = Date.now()
    await vi.advanceTimersToNextTimerAsync()
    pauses.push((Date.now() - start) / 1000)
  }
  // The pause doubles from 5 s up to the limit: the sixth would be 5 × 2^5 = 160 s and is cut to
  // 120.
  expect(pauses).toEqual([5, 10, 20, 40, 80, 120, 120])
  expect(calls).toEqual(Array(7).fill('channels.connect'))

  // A connection cancels the planned attempt and resets the count.
  tell('connected')
  // The gateway refuses, but the store has noted the user's wish before it asks, so the next loss
  // plans nothing.
  await store()
    .disconnectChannel('telegram')
    .catch(() => undefined)
  tell('disconnected')
  expect(vi.getTimerCount()).toBe(0)
  // Connecting by hand lifts that, even though this attempt fails too.
  await store()
    .connectChannel('telegram')
    .catch(() => undefined)
  tell('disconnected')
  expect(vi.getTimerCount()).toBe(1)
})

test('what is deleted stays so while the gateway still reports it', async () => {
  // A copy of the full list, which the service goes on reporting after the deletion.
  const channels = structuredClone(store().channels)
  listed = { success: true, channels }
  await store().deleteChannel('telegram', 'night')
  await store().fetchChannels()
  expect(store().channels).toMatchObject([{ accounts: [{ accountId: 'default' }] }])
  // An account that the gateway still reports after this time is set up where the application can't delete it.
  await vi.advanceTimersByTimeAsync(10_000)
  await store().fetchChannels()
  expect(store().channels).toEqual(channels)
})

test('an account that can’t be deleted stays; with its last one the channel goes', async () => {
  refusal = 'Error: EACCES'
  // The refusal comes before the store has removed anything, so both accounts are still there.
  await expect(store().deleteChannel('telegram', 'night')).rejects.toThrow('EACCES')
  expect(store().channels[0]?.accounts).toHaveLength(2)
  refusal = undefined
  await store().deleteChannel('telegram', 'night')
  expect(store().channels).toMatchObject([{ accounts: [{ accountId: 'default' }] }])
  await store().deleteChannel('telegram', 'default')
  expect(store().channels).toEqual([])
  expect(calls.at(-1)).toBe('DELETE /api/channels/config/telegram?accountId=default')
})

test('who answers an account shows as soon as it is stored; an agent answers one of a channel', async () => {
  const answeredBy = () => store().channels[0]?.accounts.map(({ agentId }) => agentId)
  // The list never arrives in this test, so what shows comes from the store's own update. The
  // agent's id is stored in lower case.
  await store().bindAccount('telegram', 'default', 'Dock')
  expect(answeredBy()).toEqual(['dock', undefined])
  // Binding `dock` to the second account takes it from the first.
  await store().bindAccount('telegram', 'night', 'Dock')
  expect(answeredBy()).toEqual([undefined, 'dock'])
  await store().bindAccount('telegram', 'night', '')
  expect(answeredBy()).toEqual([undefined, undefined])
})
