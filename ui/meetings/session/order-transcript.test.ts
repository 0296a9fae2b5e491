import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakePage, takeToasts, type RelayedReply } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { runAccountDeleted } from '../../base/cloud/session-steps'
import { removeSessionToken } from '../../base/cloud/session-token'
import { askBeforeExit } from '../../base/dialogs/ask-before-exit'
import { speakLanguage } from '../live/live-languages'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { selectActiveMeeting, useMeetingDataStore } from '../meeting-data-store'
import { toMeetingListItem } from '../meeting-records'
import { meetingsToOrder } from '../picked-languages'
import { orderTranscripts } from './order-transcript'

/** What a cloud that transcribes as soon as it is asked to tells of the transcript. A number: it refuses to. */
let status: string | number
/** What the meeting's record tells of it. */
let recorded: string | number | undefined
/** The language of the transcript. */
let madeIn: string
/** What the next orders come to. */
let outcomes: ('answer lost' | 'lost' | number)[]
/** "a de": the meeting "a" in German. */
let orders: string[]
let page: ReturnType<typeof fakePage>

beforeEach(() => {
  vi.useFakeTimers()
  status = 'NOT_STARTED'
  recorded = undefined
  madeIn = 'zh'
  outcomes = []
  orders = []
  takeToasts()
  const refuse = (code: number) => ({ body: { code, message: 'refused' } })
  page = fakePage(({ method, url, body }): RelayedReply => {
    const answer = (data: object | null) => ({ body: { code: 0, data } })
    if (method === 'DELETE') return answer(null)
    if (url.endsWith('/asr-status')) return typeof status === 'number' ? refuse(status) : answer({ status })
    if (method === 'GET')
      return typeof recorded === 'number'
        ? refuse(recorded)
        : answer({ asr: { processStatus: recorded }, languageCode: madeIn })
    const outcome = outcomes.shift()
    if (typeof outcome === 'number') return refuse(outcome)
    if (outcome !== 'lost') {
      const { languageCode } = JSON.parse(body ?? '') as { languageCode: string }
      orders.push(`${url.split('/').at(-2)} ${languageCode}`)
      status = 'UPLOADING'
      madeIn = languageCode
    }
    return outcome ? { failure: 'fetch failed' } : answer(null)
  })
  Object.assign(window, { addEventListener: () => undefined })
  signIn('ada')
})
afterEach(() => {
  removeSessionToken()
  useMeetingDataStore.getState().reset()
  for (const userId of ['ada', 'ben']) runAccountDeleted({ email: '', name: '', userId })
  vi.useRealTimers()
})

function signIn(userId: string): void {
  removeSessionToken()
  useAuthStore.setState({ user: { email: '', name: '', userId } })
}

/** Records a meeting that was created in Chinese, and picks these languages in it. */
function record(sessionId: string, ...languages: string[]): void {
  const { setLiveMeeting } = useLiveMeetingStore.getState()
  useLiveMeetingStore.setState({ liveTranscriptAudioLanId: 'zh' })
  const [first = 'zh', ...others] = languages
  const meeting = { sessionId: '', sourceLang: 'zh' } as LiveMeeting
  setLiveMeeting(meeting)
  speakLanguage(first) // while the cloud creates the meeting
  setLiveMeeting({ ...meeting, sessionId })
  others.forEach(speakLanguage)
  setLiveMeeting(null)
}

function showMeeting(id: string): void {
  const meeting = toMeetingListItem({ id })
  useMeetingDataStore.getState().ensureCacheUserScope('ada')
  useMeetingDataStore.setState({ meetings: meeting ? [meeting] : [], selectedId: id })
}

const isDue = (id: string) => meetingsToOrder().includes(id)

test.each<
  [
    circumstance: string,
    status: typeof status,
    recorded: typeof recorded,
    outcomes: typeof outcomes,
    ordered: boolean,
    left?: 'left',
  ]
>([
  ['before the cloud begins to transcribe', 'NOT_STARTED', undefined, [], true],
  ['while the cloud transcribes by itself', 'PROCESSING', undefined, [], false, 'left'],
  ['when the cloud’s own transcript is there', 'COMPLETED', undefined, [], true],
  ['after the cloud’s own attempt has failed', 'FAILED', 'FAILED', [], true],
  ['though the cloud has a word of its own for that', 'PENDING', undefined, [], true],
  ['though the cloud tells nothing of a job that nobody has ordered', 1002, undefined, [], true],
  ['while only the record tells that there is one', 1002, 'PROCESSING', [], false, 'left'],
  ['when nobody tells whether there is one', 1002, 1002, [], false, 'left'],
  ['on a network that loses the order', 'NOT_STARTED', undefined, ['lost'], true],
  ['on a network that loses the answer', 'NOT_STARTED', undefined, ['answer lost'], true],
  ['before the cloud has stored the recording', 'NOT_STARTED', undefined, [7104, 7103, 4003], true],
  ['from a busy cloud', 'NOT_STARTED', undefined, [1004], true],
  ['from a cloud that soon begins by itself', 'NOT_STARTED', undefined, Array(9).fill(7104), true],
  ['without a network for long', 'NOT_STARTED', undefined, Array(99).fill('lost'), false, 'left'],
  ['that the cloud refuses', 'NOT_STARTED', undefined, [2003], false],
  ['of a meeting that was deleted elsewhere', 3001, 3001, [], false],
])('a transcript that is due %s', async (_, now, inRecord, next, ordered, left) => {
  status = now
  recorded = inRecord
  outcomes = next
  record('a', 'de')
  orderTranscripts()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(orders).toEqual(ordered ? ['a de'] : [])
  expect(isDue('a')).toBe(left === 'left')
  expect(takeToasts()).toEqual([])
})

test.each([
  ['is in the picked language', { languageCode: 'de-DE' }],
  ['may be in any language', {}],
  ['was made anew already', { languageCode: 'zh', manualAsrTriggerCount: 1 }],
])('a transcript that %s isn’t ordered', async (_, meeting) => {
  page.cloud = () => ({ body: { code: 0, data: { ...meeting, asr: { processStatus: 'COMPLETED' } } } })
  record('a', 'de')
  orderTranscripts()
  await vi.advanceTimersByTimeAsync(1000)
  expect(page.requests.filter(({ method }) => method === 'POST')).toEqual([])
  expect(isDue('a')).toBe(false)
})

test('the page learns that its transcript is being replaced, though the answer to the order was lost', async () => {
  showMeeting('a')
  status = 'COMPLETED'
  outcomes = ['answer lost']
  record('a', 'de')
  orderTranscripts()
  await vi.advanceTimersByTimeAsync(1000)
  expect(selectActiveMeeting(useMeetingDataStore.getState())?.language).toBe('de')
})

test('an order waits for the cloud’s own transcript as long as that takes, and nobody waits for the order', async () => {
  const { cloud } = page
  const tell = (state: string) => ({ status: state, asr: { processStatus: state }, languageCode: 'zh' })
  let long: RelayedReply = { body: { code: 0, data: tell('PROCESSING') } }
  page.cloud = request => (request.method === 'GET' && request.url.includes('/long') ? long : cloud(request))
  record('long', 'de')
  record('short', 'fr')
  orderTranscripts()
  const signOut = vi.fn<() => void>()
  askBeforeExit(signOut)
  await vi.advanceTimersByTimeAsync(1000)
  expect(signOut).toHaveBeenCalledOnce()
  expect(orders).toEqual(['short fr'])

  const hour = 3_600_000
  page.requests.length = 0
  await vi.advanceTimersByTimeAsync(hour)
  expect(page.requests.length).toBeLessThan(400)
  long = { failure: 'fetch failed' }
  await vi.advanceTimersByTimeAsync(hour)
  long = { body: { code: 0, data: tell('COMPLETED') } }
  await vi.advanceTimersByTimeAsync(20_000)
  expect(orders).toEqual(['short fr', 'long de'])
  expect(isDue('long')).toBe(false)
})

test.each([
  ['that the cloud hasn’t heard the end of', 7104, ['Transcription failed: Session has not ended']],
  ['without any sound', 7103, []],
])('after a recording %s its page says: %s %j', async (_, refusal, told) => {
  showMeeting('a')
  outcomes = Array<number>(999).fill(refusal)
  record('a', 'de')
  orderTranscripts()
  await vi.advanceTimersByTimeAsync(400_000)
  expect(isDue('a')).toBe(false)
  expect(takeToasts()).toEqual(told)
})

test('an order leaves after a single answer of the cloud, which may begin by itself at any moment', async () => {
  const { cloud } = page
  page.cloud = async request => {
    await new Promise(done => setTimeout(done, 200))
    return cloud(request)
  }
  record('a', 'de')
  orderTranscripts()
  await vi.advanceTimersByTimeAsync(399)
  expect(page.requests.filter(({ method }) => method === 'POST')).toHaveLength(1)
})

test('each picked language is ordered once, for the user who has picked it, and no other', async () => {
  record('a', 'de')
  record('b', 'fr', 'nl')
  record('returned', 'fr', 'zh')
  record('deleted', 'fr')
  await useMeetingDataStore.getState().deleteMeeting('deleted')
  orders = []
  status = 'NOT_STARTED'

  signIn('ben')
  orderTranscripts()
  await vi.advanceTimersByTimeAsync(1000)
  expect(orders).toEqual([])

  signIn('ada')
  orderTranscripts()
  orderTranscripts()
  await vi.advanceTimersByTimeAsync(1000)
  expect(orders).toEqual(['a de', 'b nl'])
})

test('a language is kept though the cloud tells only later who has picked it', () => {
  const { setLiveMeeting } = useLiveMeetingStore.getState()
  useAuthStore.setState({ user: { email: '', name: '' } })
  setLiveMeeting({ sessionId: 'a', sourceLang: 'zh' } as LiveMeeting)
  speakLanguage('de')
  useAuthStore.setState({ user: { email: '', name: '', userId: 'ada' } })
  orderTranscripts()
  setLiveMeeting(null)
  expect(isDue('a')).toBe(true)
})

test('a sign-out waits for the order', async () => {
  record('a', 'de')
  orderTranscripts()
  const signOut = vi.fn<() => void>(() => expect(orders).toEqual(['a de']))
  askBeforeExit(signOut)
  await vi.advanceTimersByTimeAsync(1000)
  expect(signOut).toHaveBeenCalledOnce()
})
