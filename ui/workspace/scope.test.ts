import { expect, test } from 'vitest'
import '../base/cloud/fake-page'
import { computeScopeStats } from './scope'
import { DEFAULT_SESSION_SCOPE } from './workspace-state'

const meetings = [
  { id: '1', date: '2025-04-07T09:00:00Z', durationSeconds: 720 },
  { id: '2', date: '2025-04-08T09:00:00Z', durationSeconds: 3600 },
  { id: '3', date: '' },
]

test.each([
  ['the named meetings, whatever their days', { meetingIds: ['1', '3'], dateFrom: '2025-05-01' }, 2, 0.2],
  ['every dated meeting up to a day', { dateFrom: '', dateTo: '2025-04-07' }, 1, 0.2],
  ['every dated meeting from a day on', { dateFrom: '2025-04-08', dateTo: '' }, 1, 1],
  ['all', { dateFrom: '', dateTo: '' }, 3, 1.2],
])('a scope covers %s', (_, scope, meetingCount, durationHours) =>
  expect(computeScopeStats({ ...DEFAULT_SESSION_SCOPE, ...scope }, meetings)).toMatchObject({
    meetingCount,
    durationHours,
  }),
)
