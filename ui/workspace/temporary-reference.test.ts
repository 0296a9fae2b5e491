import type { TemporaryReference } from '#contract/meeting-workspace'
import { expect, test } from 'vitest'
import { withReferences } from './temporary-reference'

test('a question keeps what was picked for it, also if nothing has been picked since', () => {
  const nothing: TemporaryReference = {
    mode: 'none',
    meetingIds: [],
    meetingNames: [],
    attachmentIds: [],
    fileNames: [],
  }
  const asked: TemporaryReference = {
    ...nothing,
    mode: 'meetings',
    meetingIds: ['1'],
    meetingNames: ['One'],
  }
  expect(withReferences(asked, nothing)).toEqual(asked)
})
