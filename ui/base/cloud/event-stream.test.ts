/*
 * Checks how the cloud event stream is cut into messages and how its failures are reported,
 * without a network. Each test replaces the page's `fetch` with a canned answer, opens a stream
 * and awaits `finished`, which settles only after the callbacks have run. The stub must therefore
 * be in place before the stream is opened.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { fakePage, takeToasts } from './fake-page'
import { openCloudEventStream } from './event-stream'

beforeEach(() => void fakePage())

/**
 * Each part is enqueued as its own chunk, so the parts decide where the reader's buffer is cut.
 */
function streamAnswers(parts: string[], headers: Record<string, string> = { 'X-Upstream-Ok': '1' }) {
  const body = new ReadableStream({
    start(controller) {
      for (const part of parts) controller.enqueue(new TextEncoder().encode(part))
      controller.close()
    },
  })
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(body, { headers })))
}

test.each([
  ['line feeds', ['event: a\ndata: 1\n\n: comment\n', 'data: 2\ndata: 3\n\ndata: 4']],
  ['carriage returns and line feeds', ['event: a\r\ndata: 1\r\n\r\ndata: 2\r\ndata: 3\r\n\r\ndata: 4']],
  [
    'line ends that are split between two reads',
    ['event: a\r\ndata: 1\r\n\r', '\ndata: 2\r', '\ndata: 3\r\n', '\r\ndata: 4\r\n'],
  ],
])('messages are separated by %s', async (_name, parts) => {
  streamAnswers(parts)
  const messages: unknown[] = []
  const onRawMessage = (message: unknown) => messages.push(message)
  await openCloudEventStream({ path: '/x', parseData: String, onPayload: () => undefined, onRawMessage })
    .finished
  // The comment line is skipped, and message 4 arrives although no empty line follows it: the
  // stream's end flushes the buffer.
  expect(messages).toEqual([{ event: 'a', data: '1' }, { data: '2\n3' }, { data: '4' }])
})

test('a cloud that can’t be reached is a failure of the network, worth another attempt', async () => {
  // Without an `X-Upstream-Status` header, the reply's `error` text decides whether this counts as
  // a network failure.
  const reply = Response.json({ success: false, error: 'TypeError: fetch failed' }, { status: 500 })
  vi.stubGlobal('fetch', () => Promise.resolve(reply))
  const { finished } = openCloudEventStream({ path: '/x', parseData: String, onPayload: () => undefined })
  await expect(finished).rejects.toMatchObject({ isNetworkFailure: true })
})

test('an error status of the cloud is a failure, though the relay answers 200', async () => {
  streamAnswers(['{"code":3001}'], { 'X-Upstream-Status': '404', 'X-Upstream-Ok': '0' })
  const onError = vi.fn<(error: unknown) => void>()
  const { finished } = openCloudEventStream({
    path: '/x',
    parseData: String,
    onPayload: () => undefined,
    onError,
  })
  await expect(finished).rejects.toMatchObject({ message: 'Session not found（HTTP 404）', bizCode: 3001 })
  expect(onError).toHaveBeenCalledOnce()
  // Only an expired session is reported centrally; other failures are left to the caller.
  expect(takeToasts()).toEqual([])
})
