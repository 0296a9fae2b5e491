import { expect, test } from 'vitest'
import { fakePage } from '../../base/cloud/fake-page'
import { fetchRecordingRaw } from './recording-bytes'

const recording = 'abcdefghij'.repeat(16_384) // two and a half chunks
const rangeOf = (header = '') => /bytes=(\d+)-(\d*)/.exec(header)?.slice(1).map(Number) ?? []

/** Answers ranges of at most a chunk, telling the total or not. */
const splitting = (total: string) => (request: { headers: Record<string, string> }) => {
  const [start = 0] = rangeOf(request.headers.range)
  if (start >= recording.length) return { status: 416 }
  return {
    status: 206,
    headers: { 'content-range': `bytes ${start}-/${total}` },
    body: recording.slice(start, start + 65_536),
  }
}

test.each([
  [
    'tells the size',
    splitting(String(recording.length)),
    ['bytes=0-4194303', 'bytes=65536-163839', 'bytes=131072-163839'],
  ],
  [
    'doesn’t tell the size',
    splitting('*'),
    [
      'bytes=0-4194303',
      'bytes=65536-4259839',
      'bytes=131072-4325375',
      'bytes=163840-4358143',
      'bytes=163840-',
    ],
  ],
  ['ignores ranges', () => ({ body: recording }), ['bytes=0-4194303']],
  [
    'sends everything for the second range',
    (request: { headers: Record<string, string> }) =>
      request.headers.range?.startsWith('bytes=0-')
        ? splitting(String(recording.length))(request)
        : { status: 200, body: recording },
    ['bytes=0-4194303', 'bytes=65536-163839'],
  ],
  [
    'promised more than it has',
    splitting('999999'),
    ['bytes=0-4194303', 'bytes=65536-999998', 'bytes=131072-999998', 'bytes=163840-999998', 'bytes=163840-'],
  ],
])('a recording is complete from a server that %s', async (_name, cloud, ranges) => {
  const page = fakePage(cloud)
  const stored = await fetchRecordingRaw('r1')
  expect((await stored.text()) === recording).toBe(true)
  expect(page.requests.map(request => request.headers.range)).toEqual(ranges)
})
