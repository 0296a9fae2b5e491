import { expect, test, vi } from 'vitest'
import { fakePage } from '../base/cloud/fake-page'
import { resolveIntelStatus, subscribeMeetingSummaryStatusStream } from './status-streams'

test.each([
  ['numbers', 0, 6003],
  ['texts', '0', '6003'],
])(
  'a summary that can’t be made yet counts as not started, with codes that are %s',
  async (_name, success, none) => {
    fakePage()
    const answer = [
      { code: success, data: { summaryStatus: 'GENERATING' } },
      { code: none, sessionId: 's' },
    ]
      .map(event => `data: ${JSON.stringify(event)}\n\n`)
      .join('')
    vi.stubGlobal('fetch', () => Promise.resolve(new Response(answer, { headers: { 'X-Upstream-Ok': '1' } })))
    const statuses: unknown[] = []
    await subscribeMeetingSummaryStatusStream({ sessionId: 's', onStatus: status => statuses.push(status) })
      .finished
    expect(statuses).toEqual([{ summaryStatus: 'GENERATING' }, { status: 'NOT_STARTED' }])
  },
)

test.each([
  ['COMPLETED', 'PENDING', 'GENERATING'],
  ['FAILED', 'COMPLETED', 'FAILED'],
  ['COMPLETED', 'what?', 'NOT_STARTED'],
  ['COMPLETED', 'COMPLETED', 'COMPLETED'],
])('summary %s and mind map %s together are %s', (summaryStatus, mindMapStatus, both) =>
  expect(resolveIntelStatus({ summaryStatus, mindMapStatus }, 'both')).toBe(both),
)
