import { reasonText } from '#contract/reasons'
import { beforeEach, expect, test, vi } from 'vitest'
import { takeToasts } from '../cloud/fake-page'
import { i18n } from '../i18n/i18n'
import { useSettingsStore } from './settings-store'

/** The service process behind the bridge: answers each path with what the test gives. */
const answers = new Map<string, unknown>()
const invoke = vi.fn<(channel: string, call: { path: string }) => Promise<unknown>>(async (_, { path }) => ({
  ok: true,
  data: { status: 200, ok: true, json: await answers.get(path) },
}))
vi.stubGlobal('window', { bridge: { ipc: { invoke } }, localStorage })

const store = () => useSettingsStore.getState()

beforeEach(() => {
  answers.clear()
  invoke.mockClear()
  store().resetSettings()
})

test("takes over the service process's settings, but never its secret", async () => {
  answers.set('/api/settings', { theme: 'dark', language: 'ja-JP', gatewayToken: 'secret' })
  await store().init()
  expect(store()).toMatchObject({ theme: 'dark', language: 'ja', languageManuallySet: false })
  expect(store()).not.toHaveProperty('gatewayToken')
  expect(i18n.language).toBe('ja')
})

test.each([[{ success: false, error: 'disk full' }], [undefined]])(
  'a refusal such as %j changes nothing, and is told when the language was to follow the system',
  async refusal => {
    answers.set('/api/settings', refusal)
    answers.set('/api/settings/language/reset', refusal)
    store().setLanguage('fr')
    const before = store()
    await store().init()
    takeToasts()
    await store().resetLanguageToSystem()
    expect(store()).toEqual(before)
    expect(takeToasts()).toHaveLength(1)
  },
)

test('the user hears of a setting that a full disk doesn’t take', async () => {
  answers.set('/api/settings', { success: false, error: 'Error: ENOSPC: no space left on device, write' })
  await i18n.changeLanguage('en')
  takeToasts()
  store().setAutoCheckUpdate(false)
  await new Promise(resolve => setTimeout(resolve))
  expect(takeToasts()).toEqual([expect.stringContaining('The disk is full')])
})

test('a language and the mark that the user chose it are saved in one request', () => {
  store().setLanguage('fr-CA')
  expect(invoke.mock.calls).toMatchObject([
    [
      'hostapi:fetch',
      { method: 'PUT', path: '/api/settings', body: '{"language":"fr","languageManuallySet":true}' },
    ],
  ])
})

test('the settings of a form change here only when they are saved', async () => {
  const proxy = { proxyEnabled: true, proxyServer: 'http://127.0.0.1:7890' }
  answers.set('/api/settings', { success: false, error: 'disk full' })
  await expect(store().saveSettings(proxy)).rejects.toThrow('disk full')
  expect(store()).toMatchObject({ proxyEnabled: false, proxyServer: '' })

  answers.set('/api/settings', { success: true })
  await store().saveSettings(proxy)
  expect(store()).toMatchObject(proxy)
})

test('a proxy that only Telegram can’t follow is saved, and the user hears of Telegram', async () => {
  const error = `Error: ${reasonText("Telegram's proxy stays as it was, since {path} can't be changed", { path: 'x.json' })}`
  answers.set('/api/settings', { success: false, error })
  takeToasts()
  await store().saveSettings({ proxyServer: 'http://other.test:1' })
  expect(store().proxyServer).toBe('http://other.test:1')
  expect(takeToasts()).toEqual([expect.stringMatching(/Telegram.*x\.json/)])
})

test('a language chosen while the settings are on their way stays', async () => {
  let answer: (settings: unknown) => void = () => {}
  answers.set('/api/settings', new Promise(resolve => (answer = resolve)))
  const loading = store().init()
  store().setLanguage('de')
  answer({ theme: 'dark', language: 'en' })
  await loading
  expect(store()).toMatchObject({ theme: 'dark', language: 'de', languageManuallySet: true })
  await vi.waitFor(() => expect(i18n.language).toBe('de'), 10_000)
})
