import { expect, test } from 'vitest'
import '../base/cloud/fake-page'
import { HttpApiError } from '../base/cloud/http-api-error'
import { getTranslator } from '../base/i18n/i18n'
import { describeIntelError, describeMeetingError } from './meeting-error-texts'

const t = getTranslator()

test.each([
  [new HttpApiError('x', { bizCode: 6002, detail: 'HTTP 400' }), 'Meeting summary not found'],
  [new HttpApiError('The recorder is asleep', { bizCode: 9999 }), 'The recorder is asleep'],
  [new SyntaxError('Unexpected token <'), 'Network request failed'],
])('%s reads "%s"', (error, text) => expect(describeMeetingError(error, t)).toBe(text))

test.each([
  [' ', 'Failed to load'],
  ['noTranscript', 'No speech was detected in this meeting.'],
  ['meetingSummaryGenerateTriggerFailed', 'Failed to load'],
  ['timeout', 'Failed to load'],
  ['The model gave up.', 'The model gave up.'],
])('the stored reason "%s" reads "%s"', (stored, text) => expect(describeIntelError(stored, t)).toBe(text))
