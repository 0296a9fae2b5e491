import { afterEach, expect, test, vi } from 'vitest'
import { app } from './app'

afterEach(() => void vi.unstubAllEnvs())

test.each([
  ['de_DE.UTF-8', 'de-DE'],
  ['sr_RS@latin', 'sr-RS'],
  ['ca_ES.UTF-8@valencia', 'ca-ES'],
])('the desktop’s language %s is %s', (told, locale) => {
  vi.stubEnv('LANGUAGE', undefined)
  vi.stubEnv('LANG', told)
  expect(app.getLocale()).toBe(locale)
})
