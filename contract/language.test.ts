/*
 * Checks that only a locale's first part picks the language, whatever its case or separator, and
 * that English is the fallback.
 */
import { expect, test } from 'vitest'
import { resolveSupportedLanguage } from './language'

test.each([
  ['zh_CN', 'zh'],
  [' EN-us ', 'en'],
  ['zh-Hant-TW', 'zh'],
  ['RU', 'ru'],
  ['pt-BR', 'en'],
  ['-zh', 'en'],
  ['english', 'en'],
  ['', 'en'],
  [undefined, 'en'],
])('the locale %j shows in %s', (locale, language) => {
  expect(resolveSupportedLanguage(locale)).toBe(language)
})
