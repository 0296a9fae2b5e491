import { afterEach, expect, test, vi } from 'vitest'
import { app, lifetime } from './app'

afterEach(() => {
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test.each([
  ['de_DE.UTF-8', 'de-DE'],
  ['sr_RS@latin', 'sr-RS'],
  ['ca_ES.UTF-8@valencia', 'ca-ES'],
])('the desktop’s language %s is %s', (told, locale) => {
  vi.stubEnv('LANGUAGE', undefined)
  vi.stubEnv('LANG', told)
  expect(app.getLocale()).toBe(locale)
})

test('the application also ends while its browser hangs', async () => {
  vi.useFakeTimers()
  const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never)
  vi.spyOn(lifetime, 'closeBrowser').mockReturnValue(new Promise(() => {}))
  app.exit(0)
  await vi.runAllTimersAsync()
  expect(exit).toHaveBeenCalledWith(0)
})
