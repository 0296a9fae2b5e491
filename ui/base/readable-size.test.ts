import { expect, test } from 'vitest'
import './cloud/fake-page'
import { i18n } from './i18n/i18n'
import { readableSize } from './readable-size'

test.each([
  ['en', 0, '0 B'],
  ['en', 1023, '1,023 B'],
  ['en', 1536, '1.5 KB'],
  ['en', 184 * 2 ** 20, '184.00 MB'],
  ['de', 2.25 * 2 ** 20, '2,25 MB'],
  ['fr', 3 * 2 ** 40, '3 072,00 Go'],
])('in %s %d bytes read "%s"', async (language, bytes, text) => {
  await i18n.changeLanguage(language)
  expect(readableSize(bytes).replaceAll(/\s/g, ' ')).toBe(text)
})
