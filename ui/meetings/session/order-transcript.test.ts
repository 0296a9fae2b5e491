import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakePage, takeToasts, type RelayedReply } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { askBeforeExit } from '../../base/dialogs/ask-before-exit'
import { speakLanguage } from '../live/live-languages'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { useMeetingDataStore } from '../meeting-data-store'
import { toUnlistedMeeting } from '../meeting-records'
import { markRecording, takeMarkAlong, tellInterruptedRecording } from './interrupted-recording'
import { orderTranscript } from './order-transcript'

/** A cloud that transcribes as soon as it is asked to. A number is the code with which it refuses. */
let status: string | number
let orders: (string | null | undefined)[]
/** What the next orders come to. */
let outcomes: ('answer lost' | 'lost' | number)[]

beforeEach(() => {
  orders = []
  outcomes = []
  takeToasts()
  const refuse = (code: number) => ({ body: { code, message: 'refused' } })
  fakePage(({ method, body }): RelayedReply => {
    if (method === 'GET')
      return typeof status === 'number' ? refuse(status) : { body: { code: 0, data: { status } } }
    const outcome = outcomes.shift()
    if (typeof outcome === 'number') return refuse(outcome)
    if (outcome !== 'lost') {
      orders.push(body)
      status = 'UPLOADING'
    }
    return outcome ? { failure: 'fetch failed' } : { body: { code: 0, data: null } }
  })
})
afterEach(() => void vi.useRealTimers())

test.each<[circumstance: string, status: string | number, outcomes: typeof outcomes, orders: number]>([
  ['before the cloud begins to transcribe', 'NOT_STARTED', [], 1],
  ['while the cloud transcribes by itself', 'PROCESSING', [], 0],
  ['when the cloud’s own transcript is there', 'COMPLETED', [], 0],
  ['after the cloud’s own attempt has failed', 'FAILED', [], 1],
  ['though the cloud refuses to tell whether there is one', 1002, [], 1],
  ['though the cloud has a word of its own for that', 'PENDING', [], 1],
  ['on a network that loses the order', 'NOT_STARTED', ['lost'], 1],
  ['on a network that loses the answer', 'NOT_STARTED', ['answer lost'], 1],
  [
    'before the cloud knows that the recording is over, and has stored it',
    'NOT_STARTED',
    [7104, 7103, 4003],
    1,
  ],
  ['from a busy cloud', 'NOT_STARTED', [1004], 1],
  ['from a cloud that soon begins by itself', 'NOT_STARTED', Array(9).fill(7104), 1],
  ['that the cloud refuses', 'NOT_STARTED', [3001], 0],
])('a transcript that is ordered %s', async (_, now, next, expected) => {
  vi.useFakeTimers()
  status = now
  outcomes = next
  void orderTranscript('a', 'de')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(orders).toEqual(Array(expected).fill('{"languageCode":"de"}'))
  expect(takeToasts()).toEqual([])
})

test.each([
  {
    page: 'is loaded again',
    leave: () => {
      takeMarkAlong()
      markRecording(null)
    },
  },
  { page: 'comes back after a crash', leave: () => undefined },
])('a page that $page during a recording orders the picked transcript, then signs out', async ({ leave }) => {
  status = 'NOT_STARTED'
  const meeting = { title: 'Weekly', sessionId: 'a', sourceLang: 'en' } as LiveMeeting
  useAuthStore.setState({ user: { email: '', name: '', userId: 'ada' } })
  useLiveMeetingStore.setState({ liveMeeting: meeting, liveTranscriptAudioLanId: 'en' })
  markRecording(meeting)
  speakLanguage('de')
  leave()
  useLiveMeetingStore.getState().setLiveMeeting(null)
  useMeetingDataStore.setState({ meetings: [toUnlistedMeeting(meeting)] })

  Object.assign(window, { addEventListener: () => undefined })
  tellInterruptedRecording('ada')
  const language = () => useMeetingDataStore.getState().meetings[0]?.language
  await new Promise<void>(signOut => askBeforeExit(signOut))
  expect(language()).toBe('de')
  expect(orders).toEqual(['{"languageCode":"de"}'])
})
