import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toast } from '../chrome/toast'
import { fakePage, operationReply, takeToasts, type RelayedReply, type RelayedRequest } from './fake-page'
import { switchUiLanguage } from '../i18n/switch-language'
import { authApi } from './auth-api'
import { endExpiredSession, handleAuthExpired, handleSessionExpiredBizCode, useAuthStore } from './auth-store'
import { cloudJsonGet } from './cloud-json'
import { deviceService } from './device-service'
import { restoreAuthSessionFromHost } from './session-restore'
import { addSessionSteps } from './session-steps'
import { noteSignOut } from './session-token'
import { tellFailure } from './tell-failure'

const EXPIRED = 'Your login session has expired. Please sign in again.'
const ada = { email: 'ada@kelvane.test', name: 'ada' }
const ben = { email: 'ben@kelvane.test', name: 'ben' }
const auth = () => useAuthStore.getState()
const operation = ({ body }: RelayedRequest) => (JSON.parse(body ?? '{}') as { url: string }).url

let page = fakePage()
/** Requests the cloud has not answered yet. */
let waiting: { request: RelayedRequest; answer: (reply: RelayedReply) => void }[] = []

beforeEach(() => {
  page = fakePage(request => new Promise(answer => waiting.push({ request, answer })))
  waiting = []
  useAuthStore.setState({ user: null, isLoggedIn: false, accessToken: null })
  takeToasts()
})
afterEach(() => vi.useRealTimers())

const nextRequest = (part: string) =>
  vi.waitUntil(() => {
    const index = waiting.findIndex(({ request }) => operation(request).includes(part))
    return index < 0 ? undefined : waiting.splice(index, 1)[0]
  })

test('a slow sign-out carries the old token and leaves the next user alone', async () => {
  auth().login(ada, 'token-ada')
  const signedOut = auth().logout()
  expect(page.storage.has('token')).toBe(false)
  auth().login(ben, 'token-ben')

  const { request, answer } = await nextRequest('user/logout')
  expect(request.headers['access-token']).toBe('token-ada')
  answer({ status: 401 })
  await signedOut
  expect(auth()).toMatchObject({ user: ben, isLoggedIn: true, accessToken: 'token-ben' })
  expect(page.storage.get('token')).toBe('token-ben')
  await vi.waitFor(() => expect(page.hostSession).toEqual({ token: 'token-ben', user: ben }))
})

test('a sign-out stays due until nothing is left of the session: what a page writes while it goes can be lost', async () => {
  auth().login(ada, 'token-ada')
  noteSignOut()
  const stored: string[][] = []
  for (const change of ['setItem', 'removeItem'] as const) {
    const carryOut = localStorage[change].bind(localStorage) as (...entry: string[]) => void
    vi.spyOn(localStorage, change).mockImplementation((...entry: string[]) => {
      carryOut(...entry)
      stored.push([...page.storage.keys()])
    })
  }
  void auth().logout({ skipServerLogout: true })
  vi.restoreAllMocks()
  // What remains keeps the service process's copy from coming back.
  expect(stored.find(keys => !keys.includes('ternwick-sign-out-due'))).toEqual(['ternwick-outdated-session'])
})

test('a profile that arrives after the sign-out is dropped, and the next user’s own is loaded', async () => {
  auth().login(ada, 'token-ada')
  const first = auth().fetchUserInfo()
  const late = await nextRequest('user/info')
  void auth().logout({ skipServerLogout: true })
  auth().login(ben, 'token-ben')
  const second = auth().fetchUserInfo()
  const own = await nextRequest('user/info')

  late.answer(operationReply({ email: ada.email, userId: '1' }))
  await first
  expect(auth().user).toEqual(ben)
  own.answer(operationReply({ email: ben.email, userId: '2', username: 'Benjamin' }))
  await second
  expect(auth().user).toMatchObject({ name: 'Benjamin', userId: '2' })
})

test('kits listed for the last user don’t reach the next one', async () => {
  auth().login(ada, 'token-ada')
  const listing = deviceService.deviceList()
  expect(deviceService.deviceList()).toBe(listing)
  const late = await nextRequest('device/list')
  auth().login(ben, 'token-ben')
  expect(deviceService.deviceList()).not.toBe(listing)
  late.answer(operationReply({ list: [{ deviceId: 'KVC20' }] }))
  await expect(listing).rejects.toMatchObject({ name: 'AbortError' })
})

test('only the session whose token the cloud refused ends, and only once', () => {
  auth().login(ben, 'token-ben')
  handleAuthExpired('token-ada')
  handleSessionExpiredBizCode('Expired', 'token-ada')
  expect(auth().isLoggedIn).toBe(true)

  for (const _ of [1, 2, 3]) handleSessionExpiredBizCode('Expired', 'token-ben')
  expect(auth()).toMatchObject({ user: null, isLoggedIn: false, accessToken: null })
  expect(takeToasts()).toEqual(['Expired'])
})

test('what a user has to be told is still there after the next sign-in, unless somebody else signs in', () => {
  const told = 'What was said since 14:05 may be missing.'
  auth().login(ada, 'token-ada')
  toast.warning(told, { duration: Infinity })
  const shownTo = (user: typeof ada) => {
    void auth().logout({ skipServerLogout: true })
    auth().login(user, 'another token')
    return toast.getToasts().length
  }
  const typedOtherwise = { ...ada, email: 'Ada@kelvane.test' }
  expect([shownTo(ada), shownTo(typedOtherwise), shownTo(ben)]).toEqual([1, 1, 0])
})

test('an expired login lets a recording go on, and ends with it if it is still the present one', async () => {
  let isRecording = true
  addSessionSteps({ isRecording: () => isRecording })
  const endRecording = () => {
    isRecording = false
    endExpiredSession()
  }
  auth().login(ben, 'token-ben')
  handleAuthExpired('token-ben')
  expect(auth().isLoggedIn).toBe(true)
  const warning = [expect.stringContaining('The recording goes on')]
  await switchUiLanguage('de')
  expect(toast.getToasts()).toMatchObject([
    { title: expect.stringContaining('Die Aufzeichnung läuft weiter') },
  ])
  await switchUiLanguage('en')
  expect(takeToasts()).toEqual(warning)
  // The user may have closed the warning. It comes back when they ask for something, not when the page does.
  page.cloud = () => ({ body: { code: 2001 } })
  await expect(cloudJsonGet('/sessions', { httpShowError: false })).rejects.toThrow(EXPIRED)
  expect(takeToasts()).toEqual([])
  await expect(cloudJsonGet('/sessions')).rejects.toThrow(EXPIRED)
  expect(takeToasts()).toEqual(warning)
  vi.useFakeTimers()
  page.cloud = () => REFUSED
  void auth().fetchUserInfo()
  await vi.advanceTimersByTimeAsync(1000)
  expect(takeToasts()).toEqual(warning)
  await vi.advanceTimersByTimeAsync(12_000)
  expect(takeToasts()).toEqual([])
  endRecording()
  expect(auth().isLoggedIn).toBe(false)
  expect(takeToasts()).toEqual([EXPIRED])

  isRecording = true
  auth().login(ben, 'token-ben')
  handleAuthExpired('token-ben')
  auth().login(ada, 'token-ada')
  endRecording()
  expect(auth().isLoggedIn).toBe(true)
})

test('a profile is asked for through a failing network until it is there, or until the session ends', async () => {
  vi.useFakeTimers()
  page.cloud = () => ({ status: 503 })
  auth().login(ada, 'token-ada')
  const done = auth().fetchUserInfo()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(auth()).toMatchObject({ user: ada, isLoggedIn: true })
  page.cloud = () => operationReply({ email: ada.email, userId: '1' })
  await vi.advanceTimersByTimeAsync(10_000)
  await done
  expect(auth().user?.userId).toBe('1')

  page.cloud = () => ({ status: 503 })
  const next = auth().fetchUserInfo()
  await vi.advanceTimersByTimeAsync(1000)
  await auth().logout()
  await next
  expect(takeToasts()).toEqual([])
})

test.each<[string, RelayedReply]>([
  ['refuses the profile', operationReply({ status: 600 })],
  ['leaves it out', operationReply({ email: ada.email })],
])('the user’s id, which the meetings wait for, is found after a cloud that %s', async (_name, reply) => {
  vi.useFakeTimers()
  page.cloud = () => reply
  auth().login(ada, 'token-ada')
  void auth().fetchUserInfo()
  await vi.advanceTimersByTimeAsync(12_000)
  const session = page.hostSession
  await vi.advanceTimersByTimeAsync(12_000)
  expect(page.hostSession).toBe(session) // not saved again and again
  page.cloud = () => operationReply({ email: ada.email, userId: '1' })
  await vi.advanceTimersByTimeAsync(6000)
  expect(auth().user?.userId).toBe('1')
  expect(page.hostSession).toMatchObject({ user: { userId: '1' } })

  page.cloud = () => reply
  void auth().fetchUserInfo()
  await vi.advanceTimersByTimeAsync(1000)
  expect(auth().user?.userId).toBe('1')
  auth().login(ben, 'token-ben')
  void auth().fetchUserInfo()
  await vi.advanceTimersByTimeAsync(1000)
  await auth().logout({ skipServerLogout: true })
  const asked = page.requests.length
  await vi.advanceTimersByTimeAsync(12_000)
  expect(page.requests).toHaveLength(asked)
  expect(takeToasts()).toEqual([])
})

test('a session that the service process couldn’t store is given to it again with the next profile', async () => {
  vi.useFakeTimers()
  page.cloud = () => operationReply({ email: ada.email, userId: '1' })
  page.isDiskFull = true
  auth().login(ada, 'token-of-a-full-disk')
  for (const isDiskFull of [true, false]) {
    page.isDiskFull = isDiskFull
    void auth().fetchUserInfo()
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect(page.hostSession).toMatchObject({ token: 'token-of-a-full-disk', user: { userId: '1' } })
})

test('stores hear of a session in the order of their registration', async () => {
  const heard: string[] = []
  for (const name of ['first', 'second'])
    addSessionSteps({
      beforeSignIn: () => heard.push(`${name} before ${page.storage.get('token')}`),
      signedOut: () => heard.push(`${name} out`),
      accountDeleted: account => heard.push(`${name} forgets ${account?.userId}`),
    })
  auth().login({ ...ada, userId: '1' }, 'token-ada')
  page.cloud = request => operationReply({ status: operation(request).includes('delete') ? 10005 : 0 })
  await expect(auth().deleteAccount({ code: 'wrong', emailTicket: '' })).rejects.toThrow(
    'Invalid verification code',
  )
  page.cloud = () => operationReply({})
  await auth().deleteAccount({ code: 'right', emailTicket: '' })
  void auth().logout({ skipServerLogout: true })
  expect(heard).toEqual([
    'first before undefined',
    'second before undefined',
    'first forgets 1',
    'second forgets 1',
    'first out',
    'second out',
  ])
})

test('a sign-in works with a cloud that sends each status as text', async () => {
  const payload = { status: '0', accessToken: 'token-ada' }
  page.cloud = () => ({ body: { status: '0', data: { resources: [{ payload }] } } })
  const signIn = authApi.loginByEmailPassword({ email: ada.email, password: '' })
  expect(await signIn).toEqual({ accessToken: 'token-ada' })
})

test('an answer without a token fails the sign-in', async () => {
  page.cloud = () => operationReply({ status: 0 })
  await expect(authApi.loginByEmailPassword({ email: ada.email, password: '' })).rejects.toThrow(
    '响应格式错误',
  )
})

const ALIVE = operationReply({ email: ada.email, userId: '1' })
const LOST = { failure: 'fetch failed' }
const REFUSED = { status: 401 }
const GIVEN_UP = { status: 504, body: { message: 'The server is late' } }

test.each([
  { name: 'the session had ended before', answers: [REFUSED], isGone: false },
  { name: 'the answer gets lost', answers: [ALIVE, LOST, REFUSED], isGone: true },
  { name: 'the cloud’s entry point gives up', answers: [ALIVE, GIVEN_UP, REFUSED], isGone: true },
  { name: 'the network sends it twice', answers: [ALIVE, REFUSED, REFUSED], isGone: true },
  { name: 'the cloud refuses it, but not the session', answers: [ALIVE, REFUSED, ALIVE], isGone: false },
])('a deletion is told from an ended session: $name', async ({ answers, isGone }) => {
  const forgotten: unknown[] = []
  addSessionSteps({ accountDeleted: account => forgotten.push(account?.email) })
  auth().login(ada, 'token-ada')
  const left = [...answers]
  page.cloud = () => left.shift() ?? {}
  await expect(auth().deleteAccount({ code: 'right', emailTicket: '' })).rejects.toBeInstanceOf(Error)
  await vi.waitFor(() => expect(auth().isLoggedIn).toBe(false))
  expect(auth().deletion.is === 'done').toBe(isGone)
  expect(forgotten).toEqual(isGone ? [ada.email] : [])
  expect(takeToasts().includes(EXPIRED)).toBe(!isGone)
})

test.each([
  { name: 'which the cloud was still deleting', later: REFUSED, isGone: true },
  { name: 'which the deletion has never reached', later: ALIVE, isGone: false },
])('an account answers after a lost deletion, $name', async ({ later, isGone }) => {
  vi.useFakeTimers()
  auth().login(ada, 'token-ada')
  const answers = [ALIVE, LOST, ALIVE, later]
  page.cloud = () => answers.shift() ?? REFUSED
  await expect(auth().deleteAccount({ code: 'right', emailTicket: '' })).rejects.toBeInstanceOf(Error)
  await vi.advanceTimersByTimeAsync(1000)
  expect(auth()).toMatchObject({ isLoggedIn: true, deletion: { is: 'unanswered' } })
  await vi.advanceTimersByTimeAsync(60_000)
  // An account that lives is signed out by the next refusal, like after any other end of a session.
  await auth().fetchUserInfo()
  expect(auth()).toMatchObject({ isLoggedIn: false, deletion: { is: isGone ? 'done' : 'none' } })
})

test.each([
  { name: 'got lost', reply: LOST, next: ALIVE },
  { name: 'says nothing', reply: { body: {} }, next: ALIVE },
  { name: 'got lost with all others', reply: LOST, next: LOST },
])('an account that lives after a deletion whose answer $name keeps its data', async ({ reply, next }) => {
  vi.useFakeTimers()
  auth().login(ada, 'token-ada')
  const answers = [ALIVE, reply]
  page.cloud = () => answers.shift() ?? next
  await expect(auth().deleteAccount({ code: 'right', emailTicket: '' })).rejects.toBeInstanceOf(Error)
  await vi.advanceTimersByTimeAsync(1000)

  vi.clearAllTimers() // the application is closed, and started a week later
  page.cloud = () => REFUSED
  vi.setSystemTime(Date.now() + 7 * 86_400_000)
  vi.resetModules()
  const later = (await import('./auth-store')).useAuthStore
  const forgotten: unknown[] = []
  const steps = await import('./session-steps')
  steps.addSessionSteps({ accountDeleted: account => forgotten.push(account) })
  expect(later.getState().isLoggedIn).toBe(true)
  await later.getState().fetchUserInfo()
  expect(later.getState()).toMatchObject({ isLoggedIn: false, deletion: { is: 'none' } })
  expect(forgotten).toEqual([])
})

const FAILED = 'Request failed. Try again later.'

test.each<[string, RelayedReply, string, string[]]>([
  ['a page', { headers: { 'content-type': 'text/html' }, body: '<h1>Hello</h1>' }, 'unanswered', [FAILED]],
  ['an empty record', { body: {} }, 'unanswered', [FAILED]],
  ['half a record', { body: '{"status":' }, 'unanswered', [FAILED]],
  ['the cloud’s entry point, which gives up', GIVEN_UP, 'unanswered', ['Server error']],
  ['a refusal as text', { body: { status: '10005' } }, 'none', ['Invalid verification code']],
  ['a success as text', { body: { status: '0' } }, 'done', []],
  ['a success of the operation as text', operationReply({ status: '0' }), 'done', []],
])('a deletion that is answered with %s', async (_name, reply, is, toasts) => {
  auth().login(ada, 'token-ada')
  page.cloud = request => (operation(request).includes('delete') ? reply : ALIVE)
  await auth().deleteAccount({ code: 'right', emailTicket: '' }).catch(tellFailure)
  expect(auth().deletion.is).toBe(is)
  expect(takeToasts()).toEqual(toasts)
})

test('a deletion that is cancelled in time never reaches the cloud', async () => {
  const cancelled = new AbortController()
  auth().login(ada, 'token-ada')
  const deletion = auth().deleteAccount({ code: 'right', emailTicket: '' }, cancelled.signal)
  const check = await nextRequest('user/info')
  cancelled.abort()
  check.answer(ALIVE)
  await expect(deletion).rejects.toMatchObject({ name: 'AbortError' })
  expect(waiting).toEqual([])
  expect(auth()).toMatchObject({ isLoggedIn: true, deletion: { is: 'none' } })
})

test('a deletion that is answered after the sign-out is told, but not to the next user', async () => {
  for (const next of [undefined, ben]) {
    auth().login(ada, 'token-ada')
    const deletion = auth().deleteAccount({ code: 'right', emailTicket: '' })
    ;(await nextRequest('user/info')).answer(ALIVE)
    const { answer } = await nextRequest('user/delete')
    void auth().logout({ skipServerLogout: true })
    if (next) auth().login(next, 'token-ben')
    answer(operationReply({}))
    await deletion
    expect(auth()).toMatchObject({ deletion: { is: next ? 'none' : 'done' }, isLoggedIn: Boolean(next) })
  }
})

test('a page without a session takes over that of the service process', async () => {
  page.hostSession = { token: ' token-ada ', user: ada }
  expect(await restoreAuthSessionFromHost()).toBe(true)
  expect(auth()).toMatchObject({ user: ada, accessToken: 'token-ada', authRestoring: false })
})

test('the copy of a session that has ended brings nobody back, though it couldn’t be deleted at once', async () => {
  auth().login(ada, 'token-ada')
  await vi.waitFor(() => expect(page.hostSession).toMatchObject({ token: 'token-ada' }))
  page.isDiskFull = true
  void auth().logout({ skipServerLogout: true })
  expect(await restoreAuthSessionFromHost()).toBe(false)
  page.isDiskFull = false
  expect(await restoreAuthSessionFromHost()).toBe(false)
  await vi.waitFor(() => expect(page.hostSession).toEqual({}))
})

test('the service process’s late copy of a session doesn’t replace a sign-in by hand', async () => {
  vi.useFakeTimers()
  page.hostSession = new Promise(resolve =>
    setTimeout(() => resolve({ token: 'token-ada', user: ada }), 3000),
  )
  const inTime = restoreAuthSessionFromHost()
  await vi.advanceTimersByTimeAsync(1000)
  expect(await inTime).toBe(false)
  expect(auth().authRestoring).toBe(true)
  auth().login(ben, 'token-ben')
  await vi.advanceTimersByTimeAsync(2000)
  expect(auth()).toMatchObject({ user: ben, authRestoring: false })
})
