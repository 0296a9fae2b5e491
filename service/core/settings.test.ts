import { expect, test } from 'vitest'
import { getSystemLocale, resolveUiLanguage } from './settings'

test.each([
  [false, 'fr', 'de'],
  [true, 'fr', 'fr'],
  [true, 'pt-BR', 'en'],
  [true, '', 'de'],
  [true, 5 as unknown as string, 'de'],
])('picked by hand %s, stored %j: a German system speaks %s', (languageManuallySet, language, spoken) => {
  expect(resolveUiLanguage({ languageManuallySet, language }, 'de-DE')).toBe(spoken)
})

test('a system without preferred languages still has a locale', () => {
  const shell = { getPreferredSystemLanguages: () => [], getLocale: () => '' }
  expect(getSystemLocale(shell)).toBe(Intl.DateTimeFormat().resolvedOptions().locale)
})
