import { posix, win32 } from 'node:path'
import { expect, test } from 'vitest'
import { releaseOnceAfter } from '../account/biometric-prompt'
import { writeFromRenderer } from './log'
import { isPath, openExternal } from './shell'
import { argumentsOf, type EnvelopeActions } from './operations'
import { answerAppRequest } from './unified-request'

test('the saved password is released once, within a minute after a confirmation', async () => {
  const credential = { email: 'ada@kelvane.test', password: 'secret' }
  let now = 0
  let confirms = true
  const { authenticate, getCredential } = releaseOnceAfter(
    async () => confirms,
    async () => credential,
    () => now,
  )
  expect(await getCredential()).toBeNull()
  await authenticate()
  expect(await getCredential()).toEqual(credential)
  expect(await getCredential()).toBeNull()
  await authenticate()
  now += 60_001
  expect(await getCredential()).toBeNull()
  confirms = false
  await authenticate()
  expect(await getCredential()).toBeNull()
})

const actions: EnvelopeActions = new Map<string, (payload: unknown) => unknown>([
  ['settings:set', payload => argumentsOf(payload, 'key', 'value')],
  ['settings:fail', () => Promise.reject(new Error('Gateway not connected'))],
])

test.each([
  [
    { module: 'settings', action: 'set', payload: ['a', 1] },
    { ok: true, data: ['a', 1] },
  ],
  [
    { module: 'settings', action: 'set', payload: { value: 1, key: 'a' } },
    { ok: true, data: ['a', 1] },
  ],
  [{ module: 'settings' }, { ok: false, error: { code: 'VALIDATION' } }],
  [
    { module: 'privacy', action: 'get' },
    { ok: false, error: { code: 'UNSUPPORTED', message: 'APP_REQUEST_UNSUPPORTED:privacy.get' } },
  ],
  [
    { module: 'settings', action: 'toString' },
    { ok: false, error: { code: 'UNSUPPORTED' } },
  ],
  [
    { module: 'settings', action: 'fail' },
    { ok: false, error: { code: 'GATEWAY' } },
  ],
])('the envelope answers %j', async (request, reply) => {
  const answer = await answerAppRequest({ id: '7', ...request } as never, actions)
  expect(answer).toMatchObject({ id: '7', ...reply })
})

test('only web addresses and the system settings open outside', async () => {
  const opened: string[] = []
  const open = async (address: string) => void opened.push(address)
  const settings = ['ms-settings:sound', 'x-apple.systempreferences:com.apple.preference.security?Privacy']
  for (const address of settings) await openExternal(address, open)
  for (const address of ['file:///etc/passwd', 'javascript:alert(1)', 'calculator']) {
    await expect(openExternal(address, open)).rejects.toThrow(address)
  }
  expect(opened).toEqual(settings)
})

test.each([
  ['/home/张伟/报告📊.pdf', posix, true],
  ['~/报告.pdf', posix, true],
  ['C:\\Users\\张伟\\报告.pdf', win32, true],
  ['C:run.pdf', win32, false],
  ['C:\\run.pdf', posix, false],
  ['some-app:run/Invoice.pdf', posix, false],
  ['some-app:run/Invoice.pdf', win32, false],
  ['/a.exe\0.pdf', posix, false],
])('the system is given paths only, no addresses: %j', (text, system, given) =>
  expect(isPath(text, system)).toBe(given),
)

test('a page’s log lines are cleaned up', () => {
  const lines: string[] = []
  const to = (level: string) => (message: string) =>
    void lines.push(`${level} ${message.length} ${message.slice(0, 12)}`)
  const log = { debug: to('debug'), info: to('info'), warn: to('warn'), error: to('error') }
  writeFromRenderer({ level: 'info', message: '  ' }, log)
  writeFromRenderer({ level: 'trace' as never, message: 'a'.repeat(20_000) }, log)
  expect(lines).toEqual(['error 16011 [renderer] a'])
})
