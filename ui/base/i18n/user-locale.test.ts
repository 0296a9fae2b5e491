import { expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { i18n } from './i18n'
import { userLocale, wordLocale } from './user-locale'

test.each([
  ['en-GB', 'en', '29/12/2026', '29 Dec'],
  // No page speaks Polish. Its users read English pages with their own order of day, month and year.
  ['pl-PL', 'en', '29.12.2026', 'Dec 29'],
  ['en-GB', 'de', '29.12.2026', '29. Dez.'],
])('on a system in %s a page in "%s" writes %s and %s', async (system, page, date, month) => {
  vi.stubGlobal('navigator', { language: system })
  await i18n.changeLanguage(page)
  const day = new Date(2026, 11, 29)
  expect(day.toLocaleDateString(userLocale())).toBe(date)
  expect(day.toLocaleDateString(wordLocale(), { month: 'short', day: 'numeric' })).toBe(month)
})
