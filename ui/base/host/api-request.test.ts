import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { ApiRequestError, classifyApiErrorMessage, describeApiError, toApiRequestError } from './api-error'
import { apiRequest } from './api-request'
import { registerTransport, setGatewayWsDiagnosticEnabled } from './transport-policy'
import { clearUiMetrics, getUiMetricEvents } from './ui-metrics'

const invoke = vi.fn<(channel: string, ...args: unknown[]) => Promise<unknown>>()
const metricNames = () => getUiMetricEvents().map(metric => metric.event)

beforeEach(() => {
  const storage = new Map<string, string>()
  vi.stubGlobal('window', { bridge: { ipc: { invoke } } })
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  })
  vi.spyOn(console, 'info').mockReturnValue()
  invoke.mockReset()
  clearUiMetrics()
})
afterEach(() => vi.unstubAllGlobals())

describe('the common envelope', () => {
  test('carries one argument as it is and two as a list', async () => {
    invoke.mockResolvedValue({ ok: true, data: 'done' })
    expect(await apiRequest('settings:setMany', { theme: 'dark' })).toBe('done')
    await apiRequest('settings:set', 'theme', 'dark')
    expect(invoke.mock.calls.map(call => call[1])).toMatchObject([
      { module: 'settings', action: 'setMany', payload: { theme: 'dark' } },
      { module: 'settings', action: 'set', payload: ['theme', 'dark'] },
    ])
  })

  test('is replaced by the operation’s own channel when it doesn’t know the operation', async () => {
    invoke.mockResolvedValueOnce({ ok: false, error: { message: 'APP_REQUEST_UNSUPPORTED:privacy.get' } })
    invoke.mockResolvedValueOnce(null)
    expect(await apiRequest('privacy:get')).toBeNull()
    expect(invoke.mock.calls.map(call => call[0])).toEqual(['app:request', 'privacy:get'])
  })

  test('throws the operation’s own refusal, and doesn’t ask again', async () => {
    invoke.mockResolvedValue({
      ok: false,
      error: { code: 'VALIDATION', message: 'Invalid settings.get payload' },
    })
    await expect(apiRequest('settings:get', '')).rejects.toMatchObject({
      code: 'CONFIG',
      message: 'Invalid settings.get payload',
      details: { source: 'app:request', channel: 'settings:get', attempt: 1 },
    })
    expect(invoke).toHaveBeenCalledOnce()
  })
})

test('the diagnostic transports are tried first, then left out for a while', async () => {
  const broken = vi.fn<() => Promise<unknown>>(() => Promise.reject(new Error('Gateway WS timeout: ping')))
  registerTransport('ws', broken)
  setGatewayWsDiagnosticEnabled(true)
  invoke.mockResolvedValue({ success: true })

  expect(await apiRequest('gateway:rpc', 'ping')).toEqual({ success: true })
  expect(metricNames()).toEqual([
    'api.request_error',
    'api.transport_fallback',
    'api.request_error',
    'api.transport_fallback',
    'api.request',
  ])
  await apiRequest('gateway:rpc', 'ping')
  expect(broken).toHaveBeenCalledOnce()
  setGatewayWsDiagnosticEnabled(false)
})

test.each([
  ['Gateway WS timeout: ping', 'TIMEOUT'],
  ['Gateway not connected', 'GATEWAY'],
  ["No handler registered for 'x'", 'CHANNEL_UNAVAILABLE'],
  ["ENOENT: rename 'workspace-state.json'", 'CONFIG'],
  ['', 'UNKNOWN'],
])('%j is classified as %s', (message, code) => expect(classifyApiErrorMessage(message)).toBe(code))

test('an error that is wrapped again keeps its code and first cause', () => {
  const cause = new Error('fetch failed')
  const error = toApiRequestError(toApiRequestError(cause, { channel: 'a', attempt: 1 }), { attempt: 2 })
  expect(error).toBeInstanceOf(ApiRequestError)
  expect(error).toMatchObject({ code: 'NETWORK', cause, details: { channel: 'a', attempt: 2 } })
  expect(describeApiError('')).toBe('Unexpected error occurred.')
})
