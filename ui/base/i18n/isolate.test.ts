import { expect, test } from 'vitest'
import '../cloud/fake-page'
import { getTranslator } from './i18n'

test('the folder of a user with an Arabic name can be copied out of a sentence', () => {
  const folder = String.raw`C:\Users\محمد\.openclaw`
  expect(getTranslator('mail')('packages.place', { folder })).toBe(`Location: ${folder}`)
})
