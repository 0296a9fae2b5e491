import { expect, test } from 'vitest'
import '../cloud/fake-page'
import { i18n } from './i18n'
import { withLabel } from './with-label'

test.each([
  ['en', 'Version: 1.3', 'Version:'],
  ['fr', 'Version\u00a0: 1.3', 'Version\u00a0:'],
  ['ja', 'Version：1.3', 'Version：'],
])('a label and its value are joined by the colon of the language "%s"', async (language, both, alone) => {
  await i18n.changeLanguage(language)
  expect([withLabel('Version', 1.3), withLabel('Version')]).toEqual([both, alone])
})
