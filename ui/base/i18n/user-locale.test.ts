import { expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { i18n } from './i18n'
import { userLocale, wordLocale } from './user-locale'

test.each([
  ['en-GB', 'en', '29/12/2026', '29 Dec', '21:30'],
  ['en-US', 'en', '12/29/2026', 'Dec 29', '09:30 PM'],
  // No page speaks Polish or Greek. Their users read English pages with their own order of day, month and year.
  ['pl-PL', 'en', '29.12.2026', 'Dec 29', '21:30'],
  ['el-GR', 'en', '29/12/2026', 'Dec 29', '21:30'],
  ['en-GB', 'de', '29.12.2026', '29. Dez.', '21:30'],
])('on a system in %s a page in "%s" writes %s, %s and %s', async (system, page, date, month, time) => {
  vi.stubGlobal('navigator', { language: system })
  await i18n.changeLanguage(page)
  const day = new Date(2026, 11, 29, 21, 30)
  expect(day.toLocaleDateString(userLocale())).toBe(date)
  expect(day.toLocaleDateString(wordLocale(), { month: 'short', day: 'numeric' })).toBe(month)
  for (const locale of [userLocale(), wordLocale()])
    expect(day.toLocaleTimeString(locale, { hour: '2-digit', minute: '2-digit' })).toBe(time)
})
