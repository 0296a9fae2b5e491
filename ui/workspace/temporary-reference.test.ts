import { expect, test } from 'vitest'
import { withReferences } from './temporary-reference'
import { EMPTY_TEMPORARY_REFERENCE } from './workspace-state'

test('a question keeps what was picked for it, also if nothing has been picked since', () => {
  const picked = { meetingIds: ['1'], meetingNames: ['One'] }
  const asked = { ...EMPTY_TEMPORARY_REFERENCE, mode: 'meetings', ...picked } as const
  expect(withReferences(asked, EMPTY_TEMPORARY_REFERENCE)).toEqual(asked)
})
