/*
 * Runs the JSON and file requests of the cloud layer against a fake page whose `cloud` function
 * supplies the reply, then looks at the value or error, the toasts and what was sent. The
 * signed-in session is the real auth store, so session endings and user changes take effect as in
 * use. A fresh page, a login and emptied toasts precede each test, because later checks count
 * requests and toasts from zero.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { fakePage, takeToasts, type RelayedReply } from './fake-page'
import { useAuthStore } from './auth-store'
import { toastHttpApiError } from './http-api-error'
import { cloudJsonGet, cloudJsonPost, fetchCloudBlob } from './cloud-json'

const NETWORK = 'Network error. Check your internet connection.'

let page = fakePage()
beforeEach(() => {
  page = fakePage()
  useAuthStore.getState().login({ email: 'ada@kelvane.test', name: 'ada' }, 'token-ada')
  takeToasts()
})

// The HTTP status is judged before the code, yet a record under 404 must still yield its own code
// and text.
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
  const error = await cloudJsonGet('/x').catch((failure: unknown) => failure)
  expect(error).toMatchObject({ name: 'HttpApiError', message, ...marks })
  // The error has already passed through `reportRequestError`; handing it on, as a caller would,
  // must still leave one toast altogether.
  toastHttpApiError(error)
  expect(takeToasts()).toEqual(toasts)
})

test('a success may come as text', async () => {
  page.cloud = () => ({ body: { code: '0', data: [1] } })
  expect(await cloudJsonGet('/x')).toMatchObject({ data: [1] })
  // Were the code left as text, `refusalIn` would find no number and the record would pass for a
  // file.
  page.cloud = () => ({ body: { code: '7103' } })
  await expect(fetchCloudBlob('/download')).rejects.toMatchObject({ bizCode: 7103 })
})

test('code 2001 ends the session and says so, even to a silent caller', async () => {
  page.cloud = () => ({ body: { code: 2001 } })
  // Whichever refusal is handled first clears `accessToken`; the others were sent with
  // "token-ada", no longer match, and add no toast.
  const calls = [1, 2, 3].map(() => cloudJsonGet('/x', { httpShowError: false }))
  for (const { status } of await Promise.allSettled(calls)) expect(status).toBe('rejected')
  expect(useAuthStore.getState().isLoggedIn).toBe(false)
  expect(takeToasts()).toEqual(['Your login session has expired. Please sign in again.'])
})

test('a failure that arrives after its user has signed out shows no toast', async () => {
  let fail!: (reply: RelayedReply) => void
  page.cloud = () => new Promise(resolve => (fail = resolve))
  const sent = cloudJsonPost('/x').catch((failure: unknown) => failure)
  // `fail` is assigned only once `page.cloud` runs, so the request has to arrive first. A POST
  // goes out once, so that single reply settles it.
  await vi.waitFor(() => expect(page.requests).toHaveLength(1))
  useAuthStore.getState().login({ email: 'ben@kelvane.test', name: 'ben' }, 'token-ben')
  fail({ status: 503 })
  toastHttpApiError(await sent)
  expect(takeToasts()).toEqual([])
})

test('a request ends at its time limit, or when its caller aborts it', async () => {
  page.cloud = () => new Promise(() => undefined)
  // A timeout counts as a network failure but is exempt from the second try that other lost GETs
  // get.
  await expect(cloudJsonGet('/x', { timeout: 5 })).rejects.toMatchObject({ isNetworkFailure: true })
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
  // 255 and 128 are not valid UTF-8, so a detour through text would change them.
  const bytes = Uint8Array.of(0, 255, 128, 10)

  // Sending the whole buffer behind the view would add a 9 at both ends.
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
    await cloudJsonPost('/x', form, { headers: { 'Content-Type': 'multipart/form-data' } })
    const { headers = {}, body } = page.requests[0] ?? {}
    const boundary = headers['content-type']?.split('boundary=')[1]
    expect(boundary).toBeTruthy()
    expect(atob(body ?? '')).toContain(`--${boundary}\r\n`)
  })

  test('of a GET joins the query', async () => {
    // `data` is spread after `params`, so its b=2 replaces b=1.
    await cloudJsonGet('/x', { params: { a: 1, b: 1 }, data: { b: 2 } })
    expect(page.requests[0]?.url).toMatch(/\/x\?a=1&b=2$/)
    expect(page.requests[0]?.body).toBeUndefined()
  })
})

test('an error record in place of a file is thrown, not saved', async () => {
  page.cloud = () => ({ body: { code: 7103 } })
  await expect(fetchCloudBlob('/download')).rejects.toMatchObject({
    bizCode: 7103,
    message: 'No recording available',
  })
  // This also starts with "{" and parses, but has no numeric code, so all 22 bytes are kept as the
  // file.
  page.cloud = () => ({ body: '{"a":"real JSON file"}' })
  expect((await fetchCloudBlob('/download')).size).toBe(22)
})
