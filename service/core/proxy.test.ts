import { expect, test, vi } from 'vitest'
import {
  applyProxySettings,
  buildProxyEnv,
  buildSessionProxyConfig,
  findProxyLogin,
  type ProxySettings,
} from './proxy'

const off: ProxySettings = {
  proxyEnabled: false,
  proxyServer: '',
  proxyHttpServer: '',
  proxyHttpsServer: '',
  proxyAllServer: '',
  proxyBypassRules: '<local>;localhost',
}
const on = (settings: Partial<ProxySettings>): ProxySettings => ({ ...off, proxyEnabled: true, ...settings })

test.each([
  [{ proxyServer: '127.0.0.1:80' }, 'http=http://127.0.0.1:80;https=http://127.0.0.1:80'],
  [{ proxyHttpsServer: 'SOCKS5://s:1' }, 'http=SOCKS5://s:1;https=SOCKS5://s:1'],
  [{ proxyHttpServer: 'h', proxyAllServer: 'a' }, 'http=http://h;https=http://a'],
  [{ proxyHttpServer: 'h/', proxyHttpsServer: 'u:p@s:1' }, 'http=http://h;https=http://s:1'],
  [{}, undefined],
])('%j gives the session the rules %s', (settings, rules) => {
  expect(buildSessionProxyConfig(on(settings)).proxyRules).toBe(rules)
})

test.each([
  ['ann:s3cret@proxy.test:3128', 's3cret'],
  ['http://ann:p@ss/w;rd:1@PROXY.test:3128', 'p@ss/w;rd:1'],
  ['http://ann:100%25%40home@proxy.test:3128/', '100%@home'],
  ['http://ann:100%@proxy.test:3128', '100%'],
  ['http://proxy.test:3128', undefined],
  ['http://ann:s3cret@other.test:3128', undefined],
])('%s gives proxy.test the password %s', (proxyServer, password) => {
  const asking = { isProxy: true, scheme: 'basic', host: 'proxy.test', port: 3128, realm: '' }
  const found = (given: Partial<typeof asking>, settings = on({ proxyServer })) =>
    findProxyLogin({ ...asking, ...given }, settings)
  expect(found({})?.password).toBe(password)
  expect(found({ isProxy: false })).toBeUndefined()
  expect(found({}, { ...off, proxyServer })).toBeUndefined()
})

test('hosts without proxy may stand on separate lines', () => {
  const settings = on({ proxyServer: 's', proxyBypassRules: ' a.test\r\n b.test,, c.test ' })
  expect(buildSessionProxyConfig(settings).proxyBypassRules).toBe('a.test;b.test;c.test')
  expect(buildProxyEnv(settings)).toMatchObject({ ALL_PROXY: 'http://s', no_proxy: 'a.test,b.test,c.test' })
})

test('without a proxy, child processes lose the one they would inherit', () => {
  const env = buildProxyEnv({ ...off, proxyServer: 'ignored' })
  expect(Object.keys(env)).toHaveLength(8)
  expect(new Set(Object.values(env))).toEqual(new Set(['']))
})

test('a change closes open connections, the start doesn’t', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const session = {
    setProxy: vi.fn<() => Promise<void>>(async () => {}),
    closeAllConnections: vi.fn<() => Promise<void>>(() => Promise.reject(new Error())),
  }
  await applyProxySettings(off, { skipCloseConnections: true }, session)
  expect(session.closeAllConnections).not.toHaveBeenCalled()
  await applyProxySettings(off, {}, session)
  expect(session.closeAllConnections).toHaveBeenCalled()
  vi.restoreAllMocks()
})
