import { beforeEach, expect, test, vi } from 'vitest'
import type { StoredSettings } from '../../core/settings'
import { prepareGatewayLaunchContext, requireRuntime } from './launch-context'
import { useRuntimeHome } from '../../runtime-files/runtime-home'

const home = useRuntimeHome()
// There is no uv to find.
beforeEach(() => void vi.stubEnv('PATH', home.at()))

const prepare = (settings: Partial<StoredSettings> = {}, providerEnv = {}) =>
  prepareGatewayLaunchContext(
    18789,
    { gatewayToken: 'secret', ...settings } as StoredSettings,
    { providerEnv, loadedProviderKeyCount: Object.keys(providerEnv).length },
    new AbortController().signal,
  )

test('the gateway gets the keys and the proxy, and no variables that are meant for our own process', async () => {
  vi.stubEnv('NODE_OPTIONS', '--inspect')
  vi.stubEnv('INVOCATION_ID', 'ours')
  vi.stubEnv('HTTP_PROXY', 'http://elsewhere')
  vi.stubEnv('OPENAI_API_KEY', 'inherited')
  const { forkEnv, gatewayArgs, summary } = await prepare({}, { ANTHROPIC_API_KEY: 'stored' })
  expect(gatewayArgs).toEqual(['gateway', '--port', '18789', '--token', 'secret', '--allow-unconfigured'])
  expect(forkEnv).toMatchObject({
    ANTHROPIC_API_KEY: 'stored',
    OPENAI_API_KEY: 'inherited',
    HTTP_PROXY: '',
    OPENCLAW_GATEWAY_TOKEN: 'secret',
    OPENCLAW_NO_RESPAWN: '1',
    OPENCLAW_MANAGED_PYTHON: '',
  })
  expect(forkEnv).not.toHaveProperty('NODE_OPTIONS')
  expect(forkEnv).not.toHaveProperty('INVOCATION_ID')
  expect(summary).toContain('providerKeys=1')
  expect(summary).not.toContain('secret')

  const withProxy = await prepare({ proxyEnabled: true, proxyServer: 'http://me:pass@proxy:1' })
  expect(withProxy.forkEnv['HTTP_PROXY']).toBe('http://me:pass@proxy:1')
  expect(withProxy.summary).not.toContain('pass')
})

test('the gateway is launched without messaging channels only where none is configured', async () => {
  expect(await prepare()).toMatchObject({ channels: [], forkEnv: { OPENCLAW_SKIP_CHANNELS: '1' } })
  home.store({ channels: { telegram: { botToken: 't' } } })
  expect(await prepare()).toMatchObject({ channels: ['telegram'], forkEnv: { OPENCLAW_SKIP_CHANNELS: '' } })
})

test('the error names the path of the runtime’s missing file', () => {
  expect(requireRuntime).toThrow(`OpenClaw package not found at: ${home.at('node_modules', 'openclaw')}`)
  home.write('node_modules/openclaw/package.json', {})
  expect(requireRuntime).toThrow('OpenClaw entry script not found at: ')
})
