import { expect, test, vi } from 'vitest'
import { takeToasts } from '../../base/cloud/fake-page'
import { copyAnswer } from './copy-answer'

test('“Copied” is only said if an answer has any text', async () => {
  vi.stubGlobal('navigator', { clipboard: { writeText: () => Promise.resolve() } })
  for (const text of ['Answer', '']) await copyAnswer(text)
  expect(takeToasts()).toEqual(['Copied', 'Copy failed. Select and copy the text manually.'])
})
