import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { getTranslator } from '../../base/i18n/i18n'
import { formatMeetingDuration } from './format-meeting-duration'

const t = getTranslator()

test.each([
  [undefined, 'Duration: —'],
  [59, 'Duration: 59s'],
  [61.7, 'Duration: 1m 1s'],
  [3600, 'Duration: 60 min'],
])('%s seconds are "%s"', (seconds, text) => expect(formatMeetingDuration(seconds, t)).toBe(text))
