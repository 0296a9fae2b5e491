import { expect, test, vi } from 'vitest'
import { fakePage } from '../base/cloud/fake-page'
import { cloudWorkspace } from './cloud-workspace'

test('of a piece of a run’s stream only the first data line counts', async () => {
  fakePage()
  const event = { runId: 'r', eventId: 'e', eventType: 'run.completed' }
  const piece = `data: ${JSON.stringify({ data: event })}\ndata: more\n\n`
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(piece)))
  const received: unknown[] = []
  await cloudWorkspace.subscribeTaskStream(
    { runId: 'r', operation: 'ask' },
    { signal: new AbortController().signal, onOpen: () => undefined, onEvent: read => received.push(read) },
  )
  expect(received).toMatchObject([event])
})
