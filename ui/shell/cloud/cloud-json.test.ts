/*
 * Tests cloud requests through a fake page whose cloud function supplies the replies and whose
 * requests list records what was sent. Each test starts with a new page, a signed-in user and no
 * leftover toasts. The cases cover how failures become errors and toasts, how bodies and queries
 * are encoded, how a file is told from a refusal, and how a recording is put together from ranges.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { fakePage, takeToasts, type RelayedReply } from './fake-page'
import { useAuthStore } from './auth-store'
import { toastHttpApiError } from './http-api-error'
import { cloudJsonGet, cloudJsonPost, fetchCloudBlob } from './cloud-json'
import { fetchRecordingRaw } from './recording-bytes'

const NETWORK = 'Network error. Check your internet connection.'

let page = fakePage()
beforeEach(() => {
  page = fakePage()
  // Signing in each time matters because the test of code 2001 ends the session.
  useAuthStore.getState().login({ email: 'ada@kelvane.test', name: 'ada' }, 'token-ada')
  takeToasts()
})

test.each<[string, RelayedReply, string, object, string[]]>([
  [
    'a known code',
    { body: { code: 6002, message: '不存在' } },
    'Meeting summary not found',
    { bizCode: 6002 },
    ['Meeting summary not found'],
  ],
  [
    'a known code under an error status',
    { status: 404, body: { code: 3001, error: 'no row' } },
    'Session not found（no row）',
    { bizCode: 3001, httpStatus: 404 },
    ['Session not found（no row）'],
  ],
  ['no code', { body: {} }, 'Network request failed', {}, ['Network request failed']],
  ['a server that is down', { status: 503 }, `${NETWORK}（HTTP 503）`, { isNetworkFailure: true }, [NETWORK]],
])('%s has its text and one toast', async (_name, reply, message, marks, toasts) => {
  page.cloud = () => reply
  // The rejection is caught as a value to inspect; a request that succeeded would fail the match
  // below.
  const error = await cloudJsonGet('/x').catch((failure: unknown) => failure)
  expect(error).toMatchObject({ name: 'HttpApiError', message, ...marks })
  // The request and this call together may produce one toast, not two.
  toastHttpApiError(error)
  expect(takeToasts()).toEqual(toasts)
})

test('code 2001 ends the session and says so, even to a silent caller', async () => {
  page.cloud = () => ({ body: { code: 2001 } })
  // Three refusals at once must still lead to a single toast.
  const calls = [1, 2, 3].map(() => cloudJsonGet('/x', { httpShowError: false }))
  for (const { status } of await Promise.allSettled(calls)) expect(status).toBe('rejected')
  expect(useAuthStore.getState().isLoggedIn).toBe(false)
  expect(takeToasts()).toEqual(['Your login session has expired. Please sign in again.'])
})

test('a request is given up after its time or when its caller leaves', async () => {
  // This cloud never answers, so only the time limit or the abort can settle the calls.
  page.cloud = () => new Promise(() => undefined)
  await expect(cloudJsonGet('/x', { timeout: 5 })).rejects.toMatchObject({ isNetworkFailure: true })
  // Drops the timeout's toast, so the last check sees just what the abort shows.
  takeToasts()
  const leaving = new AbortController()
  const left = cloudJsonGet('/x', { signal: leaving.signal })
  leaving.abort()
  await expect(left).rejects.toMatchObject({ name: 'AbortError' })
  expect(takeToasts()).toEqual([])
})

describe('a body', () => {
  beforeEach(() => {
    page.cloud = () => ({ body: { code: 0, data: null } })
  })
  const bytes = Uint8Array.of(0, 255, 128, 10)

  // The view skips the 9 at either end of its buffer; encoding the whole buffer would send six
  // bytes instead of four.
  test.each([
    ['a buffer', bytes.buffer],
    ['a view into a larger buffer', Uint8Array.of(9, ...bytes, 9).subarray(1, 5)],
    ['a blob', new Blob([bytes])],
  ])('of %s arrives with the same bytes', async (_name, data) => {
    await cloudJsonPost('/x', data)
    const sent = page.requests[0]
    expect([sent?.bodyEncoding, sent?.body]).toEqual(['base64', 'AP+ACg=='])
  })

  test('of a form names its boundary, whatever type the caller gave', async () => {
    const form = new FormData()
    form.append('file', new Blob([bytes]), 'a.bin')
    // The caller's type lacks the boundary, without which the parts can't be told apart, so the
    // sent header must replace it.
    await cloudJsonPost('/x', form, { headers: { 'Content-Type': 'multipart/form-data' } })
    const { headers = {}, body } = page.requests[0] ?? {}
    const boundary = headers['content-type']?.split('boundary=')[1]
    expect(boundary).toBeTruthy()
    expect(atob(body ?? '')).toContain(`--${boundary}\r\n`)
  })

  test('of a GET joins the query', async () => {
    // Both objects hold b; the value from data wins, giving b=2.
    await cloudJsonGet('/x', { params: { a: 1, b: 1 }, data: { b: 2 } })
    expect(page.requests[0]?.url).toMatch(/\/x\?a=1&b=2$/)
    expect(page.requests[0]?.body).toBeUndefined()
  })
})

test('a refusal in the place of a file is raised, not saved', async () => {
  page.cloud = () => ({ body: { code: 7103 } })
  await expect(fetchCloudBlob('/download')).rejects.toMatchObject({
    bizCode: 7103,
    message: 'No recording available',
  })
  // JSON without a code counts as the file itself: the text is 22 bytes long.
  page.cloud = () => ({ body: '{"a":"real JSON file"}' })
  expect((await fetchCloudBlob('/download')).size).toBe(22)
})

describe('a recording', () => {
  const recording = 'abcdefghij'.repeat(16_384) // two and a half chunks
  // 'bytes=65536-163839' gives [65536, 163839]; an open end gives 0 as the second number, and a
  // missing header gives an empty list.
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

  // The expected lists show the steps: once known, the total caps a range's end at total - 1;
  // until then a range spans 4194304 bytes. Where the total is unknown or too high, reading goes
  // on at 163840, gets a 416, repeats the request with an open end and stops at the second 416
  // with the data complete.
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
      [
        'bytes=0-4194303',
        'bytes=65536-999998',
        'bytes=131072-999998',
        'bytes=163840-999998',
        'bytes=163840-',
      ],
    ],
  ])('is complete from a server that %s', async (_name, cloud, ranges) => {
    page.cloud = cloud
    const stored = await fetchRecordingRaw('r1')
    // Comparing to a boolean keeps the 163840 characters out of a failure's output.
    expect((await stored.text()) === recording).toBe(true)
    expect(page.requests.map(request => request.headers.range)).toEqual(ranges)
  })
})
