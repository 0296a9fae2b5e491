import { expect, test, vi } from 'vitest'
import { fakePage } from '../base/cloud/fake-page'
import { resolveIntelStatus, subscribeMeetingSummaryStatusStream } from './status-streams'

test('a summary that can’t be made yet counts as not started', async () => {
  fakePage()
  const answer =
    'data: {"code":0,"data":{"summaryStatus":"GENERATING"}}\n\ndata: {"code":6003,"sessionId":"s"}\n\n'
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(answer, { headers: { 'X-Upstream-Ok': '1' } })))
  const statuses: unknown[] = []
  await subscribeMeetingSummaryStatusStream({ sessionId: 's', onStatus: status => statuses.push(status) })
    .finished
  expect(statuses).toEqual([{ summaryStatus: 'GENERATING' }, { status: 'NOT_STARTED' }])
})

test.each([
  ['COMPLETED', 'PENDING', 'GENERATING'],
  ['FAILED', 'COMPLETED', 'FAILED'],
  ['COMPLETED', 'what?', 'NOT_STARTED'],
  ['COMPLETED', 'COMPLETED', 'COMPLETED'],
])('summary %s and mind map %s together are %s', (summaryStatus, mindMapStatus, both) =>
  expect(resolveIntelStatus({ summaryStatus, mindMapStatus }, 'both')).toBe(both),
)
