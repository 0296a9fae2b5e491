/*
 * Tests the calls to the local HTTP API, and beside them host events and the renderer's log,
 * against a stubbed bridge. `invoke` stands for the IPC call and gets its answer in each test;
 * `on` hands out `unsubscribe`. Metrics gather in a store that the tests share, so it is emptied
 * before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { callRoute, hostApiFetch } from './host-api'
import { subscribeHostEvent } from './host-events'
import { logRendererError } from './renderer-log'
import { clearUiMetrics, getUiMetricEvents } from './ui-metrics'

const invoke = vi.fn<(channel: string, ...args: unknown[]) => Promise<unknown>>()
const unsubscribe = vi.fn<() => void>()
const on = vi.fn<(event: string, listener: (value: unknown) => void) => () => void>(() => unsubscribe)

beforeEach(() => {
  vi.stubGlobal('window', { bridge: { ipc: { invoke, on } } })
  // Every key reads as unset, so no developer switch is stored.
  vi.stubGlobal('localStorage', { getItem: () => null })
  vi.spyOn(console, 'info').mockReturnValue()
  // `invoke` loses its answers, since each test sets its own. The other two are only cleared,
  // because `on` must go on returning `unsubscribe`.
  invoke.mockReset()
  unsubscribe.mockClear()
  on.mockClear()
  clearUiMetrics()
})
afterEach(() => vi.unstubAllGlobals())

// The relay worked in all three cases, so even a 404 resolves with its body. With 204 the body is
// dropped, although the relay sent one.
test.each([
  [
    404,
    { json: { success: false, error: 'No route for GET /x' } },
    { success: false, error: 'No route for GET /x' },
  ],
  [200, { text: 'plain' }, 'plain'],
  [204, { json: { left: 'over' } }, undefined],
])('an answer with status %i is no failure', async (status, body, result) => {
  invoke.mockResolvedValue({ ok: true, data: { status, ok: status < 300, ...body } })
  expect(await hostApiFetch('/x')).toEqual(result)
  expect(getUiMetricEvents()).toMatchObject([{ event: 'hostapi.fetch', payload: { status } }])
})

// An object with `success: true` and a bare array, which has no such field, both count as answers.
test.each([[{ success: true, agents: [] }], [[{ id: 'job' }]]])('a route answers %j', async json => {
  invoke.mockResolvedValue({ ok: true, data: { status: 200, ok: true, json } })
  expect(await callRoute('POST /api/agents', { body: { name: 'Main' } })).toEqual(json)
  expect(invoke.mock.calls[0]?.[1]).toMatchObject({ method: 'POST', body: '{"name":"Main"}' })
})

// Only the first answer brings words of its own. The other two get a text made from the method and
// path, in which 'a/b' has become 'a%2Fb' and so stays a single segment.
test.each([
  [
    { json: { success: false, error: 'The main agent cannot be deleted' } },
    'The main agent cannot be deleted',
  ],
  [{ json: { success: false } }, 'DELETE /api/agents/a%2Fb gave no answer'],
  [{ text: '<html>' }, 'DELETE /api/agents/a%2Fb gave no answer'],
])('a route that answers %j has refused', async (answer, message) => {
  invoke.mockResolvedValue({ ok: true, data: { status: 200, ok: true, ...answer } })
  await expect(callRoute('DELETE /api/agents/*', { at: ['a/b'] })).rejects.toThrow(message)
})

test('a relay that failed raises its reason', async () => {
  // The newer form of a relay failure: `ok` is false and there is no `data`.
  invoke.mockResolvedValue({ ok: false, error: { message: 'connect ECONNREFUSED' } })
  await expect(hostApiFetch('/x')).rejects.toMatchObject({ code: 'NETWORK', details: { path: '/x' } })
})

test('a missing relay is bypassed only with the developer switch', async () => {
  invoke.mockRejectedValue(new Error("No handler registered for 'hostapi:fetch'"))
  await expect(hostApiFetch('/x')).rejects.toMatchObject({ code: 'CHANNEL_UNAVAILABLE' })
  // One metric for the failed relay call and a second for the direct call that the policy blocked.
  expect(getUiMetricEvents().filter(metric => metric.event === 'hostapi.fetch_error')).toHaveLength(2)
})

test('a host event arrives until its subscription ends', () => {
  const callback = vi.fn<(value: unknown) => void>()
  const stop = subscribeHostEvent('gateway:status', callback)
  // The name that subscribers use differs from the channel on which the bridge listens.
  expect(on.mock.calls[0]?.[0]).toBe('gateway:status-changed')
  on.mock.calls[0]?.[1]({ state: 'running' })
  expect(callback).toHaveBeenCalledWith({ state: 'running' })
  stop()
  // A second call must not unsubscribe again.
  stop()
  expect(unsubscribe).toHaveBeenCalledOnce()
})

test('a logged error keeps its raw message, and a record that contains itself can be logged', () => {
  invoke.mockResolvedValue(undefined)
  // Has the shape of a translated error: the message is for the user, `rawMessage` is what the
  // server said.
  const error = Object.assign(new Error('Incorrect password'), {
    rawMessage: '密码错误',
    businessStatus: 10008,
  })
  const loop: Record<string, unknown> = { error }
  loop.self = loop
  logRendererError('x'.repeat(20_000), loop)
  // The log gets the raw text as `message` and the translated one as `displayMessage`. The text of
  // 20,000 characters is cut to 16,000, and the reference back to the record becomes a plain
  // string instead of an endless loop.
  expect(invoke.mock.calls[0]).toMatchObject([
    'log:writeFromRenderer',
    {
      message: 'x'.repeat(16_000),
      context: {
        error: { message: '密码错误', displayMessage: 'Incorrect password', businessStatus: 10008 },
        self: '[object Object]',
      },
    },
  ])
})
