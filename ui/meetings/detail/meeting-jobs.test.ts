import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakePage, takeToasts, type RelayedRequest } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { translateInto } from '../live/live-languages'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { selectActiveMeeting, useMeetingDataStore } from '../meeting-data-store'
import { toMeetingListItem, type MeetingListItem } from '../meeting-records'
import { keepPickedLanguage, pickedLanguages } from '../picked-languages'
import { MEETING_STATUS_WAIT_LIMIT_MS } from './detail-page'
import { followShownMeeting, meetingDetailActions, useMeetingDetailStore } from './meeting-detail-store'

const LINE = '{"s":0,"i":1,"text":"Good morning"}'
const { openTab, pickLanguage, confirmLanguageSwitch } = meetingDetailActions
const detail = () => useMeetingDetailStore.getState()
const store = () => useMeetingDataStore.getState()
const shown = () => selectActiveMeeting(store())

/** The connection breaks before the answer. */
const LOST = 'lost'
/** The service fails on the request. */
const FAULT = 'fault'
const NO_NETWORK = 'Network error. Check your internet connection.'

/** Answers of the meeting service by "METHOD last/parts/of/path"; each call takes the next one of a list. */
type Answers = Record<string, unknown[]>

/** A page whose user has the meetings "a" and "b". Event streams are written to by hand. */
function meetingPage(answers: Answers, records: Record<string, object> = {}) {
  const calls: string[] = []
  const streams: {
    url: string
    signal: AbortSignal
    send: (data: unknown) => void
    end: () => void
    cut: () => void
  }[] = []

  fakePage(async ({ url, method }: RelayedRequest) => {
    const path = new URL(url).pathname.replace('/halvik-fennaro/api/', '') + new URL(url).search
    const call = `${method} ${path}`
    const record = records[path.replace('sessions/', '')]
    if (method === 'GET' && record) return { body: { code: 0, data: record } }
    // A job of which the test says nothing hasn't begun.
    if (path.endsWith('-status') && !answers[call]) return { body: { code: 0, data: {} } }
    calls.push(call)
    const list = answers[call]
    if (!list?.length) throw new Error(`Nobody expected ${call}`)
    const answer = await (list.length > 1 ? list.shift() : list[0])
    if (answer === LOST) return { failure: 'fetch failed' }
    if (answer === FAULT) return { status: 500, body: 'Internal Server Error' }
    return typeof answer === 'number'
      ? { body: { code: answer, message: 'refused' } }
      : { body: { code: 0, data: answer } }
  })
  vi.stubGlobal('fetch', (_address: string, { body, signal }: { body: string; signal: AbortSignal }) => {
    let stream!: ReadableStreamDefaultController<Uint8Array>
    const answer = new ReadableStream<Uint8Array>({ start: controller => void (stream = controller) })
    signal.addEventListener('abort', () => stream.error(signal.reason))
    const { url } = JSON.parse(body) as { url: string }
    streams.push({
      url: url.split('/api/')[1] ?? '',
      signal,
      send: data =>
        stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify({ code: 0, data })}\n\n`)),
      end: () => stream.close(),
      cut: () => stream.error(new TypeError('network error')),
    })
    return Promise.resolve(new Response(answer, { headers: { 'X-Upstream-Ok': '1' } }))
  })

  store().reset()
  store().ensureCacheUserScope('user')
  useAuthStore.setState({ user: { email: '', name: '', userId: 'user' } })
  useMeetingDataStore.setState({ meetings: ['a', 'b'].map(item) })
  return { calls, streams }
}

const item = (id: string): MeetingListItem => {
  const meeting = toMeetingListItem({ id, sessionName: id, status: 'COMPLETED', languageCode: 'en' })
  if (!meeting) throw new Error('no meeting')
  return meeting
}
const transcribed = { languageCode: 'en', asr: { processStatus: 'COMPLETED', fullText: LINE } }
const open = (id: string) => store().openMeeting(id)
/** Lets the pauses between two tries pass at once where the test has taken the clock. */
async function soon(check: () => void): Promise<void> {
  for (let pauses = 0; vi.isFakeTimers() && pauses < 60; pauses++) await vi.advanceTimersByTimeAsync(500)
  await vi.waitFor(check)
}
const settled = () => soon(() => expect(isWorking()).toBe(false))
const isWorking = () => {
  const { transcribing, translating, intel } = detail()
  return Boolean(transcribing || translating || Object.values(intel).some(tab => tab.loading || tab.starting))
}

let stop: () => void
beforeEach(() => {
  // The toasts ask for frames; there are none outside a browser.
  vi.stubGlobal('requestAnimationFrame', () => 0)
  stop = followShownMeeting()
})
afterEach(() => {
  vi.useRealTimers()
  stop()
  takeToasts()
})

test('a first audio language starts the transcription, its end brings the lines', async () => {
  const records: Record<string, object> = { a: {} }
  const { calls, streams } = meetingPage({ 'POST sessions/a/asr': [null] }, records)
  await open('a')
  pickLanguage('transcript', 'de')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  expect(shown()?.transcriptStatus).toBe('PROCESSING')

  records.a = { ...transcribed, languageCode: 'de' }
  streams[0]?.send({ status: 'COMPLETED' })
  await settled()
  expect(calls).toEqual(['POST sessions/a/asr'])
  expect(shown()?.transcript).toHaveLength(1)
  expect(takeToasts()).toEqual([])
})

test('a language that the cloud doesn’t take can be picked again', async () => {
  const { calls } = meetingPage(
    {
      'POST sessions/a/asr': [1002],
      // The cloud refuses to say whether there is a translation, and then to make one.
      'GET sessions/b/translation-status': [1002, {}],
      'POST sessions/b/translation': [1002],
    },
    { a: {}, b: transcribed },
  )
  for (const [id, tab] of [
    ['a', 'transcript'],
    ['b', 'translation'],
  ] as const) {
    await open(id)
    for (let time = 0; time < 2; time++) {
      pickLanguage(tab, 'de')
      await settled()
      expect(detail()).toMatchObject({ languageSwitch: null, picked: { [tab]: '' } })
    }
  }
  expect(calls).toHaveLength(6)
})

test.each([
  ['refuses to tell whether there is one', 1002],
  ['has a word of its own for that', { status: 'PENDING' }],
  ['fails on the question', FAULT],
])('a transcript and a translation are ordered though the cloud %s', async (_, state) => {
  const { calls } = meetingPage(
    {
      'GET sessions/a/asr-status': [state],
      'POST sessions/a/asr': [null],
      'GET sessions/b/translation-status': [state],
      'POST sessions/b/translation': [null],
    },
    { a: {}, b: transcribed },
  )
  await open('a')
  pickLanguage('transcript', 'de')
  await vi.waitFor(() => expect(calls).toContain('POST sessions/a/asr'))
  await open('b')
  pickLanguage('translation', 'de')
  await vi.waitFor(() => expect(calls).toContain('POST sessions/b/translation'))
  expect(takeToasts()).not.toContain(NO_NETWORK)
})

test('the language of a live translation stays chosen, and gives way to another without a question', async () => {
  const { calls } = meetingPage(
    {
      'POST sessions/a/translation': [null],
      'GET sessions/a/translation-status': [{}, { status: 'FAILED' }],
    },
    { a: transcribed },
  )
  const live = useLiveMeetingStore.getState()
  live.setLiveMeeting({ sessionId: 'a' } as LiveMeeting)
  translateInto('fr')
  live.setLiveMeeting(null)
  await open('a')
  openTab('translation')
  expect(calls).toEqual([])
  meetingDetailActions.startTranslation()
  await settled()
  expect(calls).toContain('POST sessions/a/translation')

  calls.length = 0
  pickLanguage('translation', 'de')
  await settled()
  expect(calls).toContain('POST sessions/a/translation')
})

test('a translation that has failed in its last language can be tried again in that language', async () => {
  const failed = { processStatus: 'FAILED', toLan: 'de' }
  const { calls } = meetingPage(
    {
      'GET sessions/a/translation-status': [{ status: 'FAILED' }, { status: 'COMPLETED' }],
      'POST sessions/a/translation': [null],
    },
    { a: { ...transcribed, translation: failed, manualTransTriggerCount: 1 } },
  )
  await open('a')
  openTab('translation')
  meetingDetailActions.startTranslation()
  await settled()
  expect(calls).toContain('POST sessions/a/translation')
  expect(takeToasts()).toEqual([])
})

test('a translation isn’t ordered while the transcript is still being made, and nothing is called failed', async () => {
  vi.useFakeTimers()
  const { calls, streams } = meetingPage({ 'POST sessions/a/asr': [null] }, { a: { asr: {} } })
  await open('a')
  openTab('translation')
  pickLanguage('transcript', 'en')
  pickLanguage('translation', 'de')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(MEETING_STATUS_WAIT_LIMIT_MS)
  await settled()
  expect(calls).toEqual(['POST sessions/a/asr'])
  expect(shown()?.transcriptStatus).toBe('PROCESSING')
  expect(takeToasts()).toEqual(['Transcription is still processing. You can come back later to view it.'])
})

test('a language that is picked while an earlier order waits takes its place, though the cloud refuses it for now', async () => {
  const orders = 'POST sessions/a/asr'
  const { calls } = meetingPage({ [orders]: [4003, null] }, { a: {} })
  Object.assign(window, { addEventListener: () => undefined })
  keepPickedLanguage('a', 'transcript', 'nl')
  await open('a')
  pickLanguage('transcript', 'de')
  confirmLanguageSwitch()
  await vi.waitFor(() => expect(shown()).toMatchObject({ transcriptStatus: 'PROCESSING', language: 'de' }))
  expect(calls).toEqual([orders, orders])
  expect(takeToasts()).toEqual([])
})

test('a language that waits to be ordered goes with the reason when the cloud refuses it for good', async () => {
  meetingPage({ 'POST sessions/a/asr': [4003, 2003] }, { a: {} })
  Object.assign(window, { addEventListener: () => undefined })
  keepPickedLanguage('a', 'transcript', 'nl')
  await open('a')
  pickLanguage('transcript', 'de')
  confirmLanguageSwitch()
  await vi.waitFor(() => expect(pickedLanguages('a').transcript).toBeUndefined())
  expect(takeToasts()).toEqual(['Transcription failed: No permission'])
})

test.each(['COMPLETED', 'FAILED'])(
  'the picked language is ordered as soon as the cloud’s own transcription is %s, which nobody needs to know',
  async processStatus => {
    const own = (asr: object) => ({ a: { languageCode: 'en', asr } })
    const records: Record<string, object> = own({ processStatus: 'PROCESSING' })
    const { streams } = meetingPage({ 'POST sessions/a/asr': [null] }, records)
    Object.assign(window, { addEventListener: () => undefined })
    keepPickedLanguage('a', 'transcript', 'nl')
    await open('a')
    await vi.waitFor(() => expect(streams).toHaveLength(1))
    Object.assign(records, own({ processStatus, fullText: LINE }))
    streams[0]?.send({ status: processStatus })
    await vi.waitFor(() => expect(pickedLanguages('a').transcript).toBeUndefined())
    expect(shown()).toMatchObject({ transcriptStatus: 'PROCESSING', language: 'nl' })
    expect(takeToasts()).toEqual([])
  },
)

test('a change of the spoken language isn’t ordered when there was one while its question stood', async () => {
  const records: Record<string, object> = { a: { asr: { processStatus: 'PROCESSING' } } }
  const { calls, streams } = meetingPage({}, records)
  await open('a')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  records.a = transcribed
  streams[0]?.send({ status: 'COMPLETED' })
  await settled()
  pickLanguage('transcript', 'de')
  store().markTranscriptOrdered('a', 'de')
  confirmLanguageSwitch()
  await store().refreshMeeting('a')
  await settled()
  expect(calls).toEqual([])
})

test('a transcription that runs already is followed once each time its tab is opened', async () => {
  vi.useFakeTimers()
  const { streams } = meetingPage({}, { a: { asr: { processStatus: 'PROCESSING' } } })
  await open('a')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(MEETING_STATUS_WAIT_LIMIT_MS)
  await settled()
  expect(streams).toHaveLength(1)
  openTab('summary')
  openTab('transcript')
  await vi.waitFor(() => expect(streams).toHaveLength(2))
})

test('jobs are followed through cut streams and lost polls, and a lost record is fetched again', async () => {
  vi.useFakeTimers()
  const records: Record<string, object> = { a: {} }
  const { calls, streams } = meetingPage(
    {
      'POST sessions/a/asr': [null],
      'POST sessions/a/translation': [null],
      'GET sessions/a/translation-status': [
        LOST,
        {},
        LOST,
        LOST,
        LOST,
        { status: 'PROCESSING' },
        { status: 'COMPLETED' },
      ],
      'GET sessions/a': [LOST, LOST, LOST, transcribed],
    },
    records,
  )
  await open('a')
  pickLanguage('transcript', 'en')
  for (const [count, breakOff] of [
    [1, 'cut'],
    [2, 'end'],
  ] as const) {
    await soon(() => expect(streams).toHaveLength(count))
    streams.at(-1)?.[breakOff]()
  }
  await soon(() => expect(streams).toHaveLength(3))
  delete records.a // from now on its requests are answered as listed above
  streams[2]?.send({ status: 'COMPLETED' })
  await settled()
  expect(shown()?.transcript).toHaveLength(1)

  records.a = { ...transcribed, translation: { processStatus: 'COMPLETED', fullText: LINE } }
  pickLanguage('translation', 'de')
  await settled()
  expect(shown()?.translation).toHaveLength(1)
  expect(calls.filter(call => call.startsWith('POST'))).toHaveLength(2)
  expect(takeToasts()).toEqual([])
})

test('a job that the cloud has in spite of a lost answer, or of what is shown, isn’t ordered again', async () => {
  vi.useFakeTimers()
  const records: Record<string, object> = { a: transcribed }
  const { calls } = meetingPage(
    {
      'POST sessions/a/translation': [LOST],
      'GET sessions/a/translation-status': [
        {},
        { status: 'PROCESSING' },
        { status: 'PROCESSING' },
        { status: 'FAILED' },
      ],
    },
    records,
  )
  await open('a')
  pickLanguage('translation', 'de')
  await settled()
  expect(shown()?.translationStatus).toBe('FAILED')
  takeToasts()

  // It was shown as failed, and is there all the same.
  calls.length = 0
  const completed = {
    ...transcribed,
    translation: { processStatus: 'COMPLETED', fullText: LINE, toLan: 'de' },
  }
  records['a/translation-status'] = { status: 'COMPLETED' }
  records.a = completed
  meetingDetailActions.startTranslation()
  await settled()
  expect(shown()?.translation).toHaveLength(1)
  expect(calls).toEqual([])
})

test.each([
  ['transcript', 'asr', {}],
  ['transcript', 'asr', { asr: { processStatus: 'FAILED' } }],
  ['translation', 'translation', transcribed],
] as const)(
  'without a network, the order of a %s says so and waits as long as its meeting is open (%s, %j)',
  async (tab, job, record) => {
    vi.useFakeTimers()
    const status = `GET sessions/a/${job}-status`
    const answers: Answers = { [`POST sessions/a/${job}`]: [null] }
    const { calls } = meetingPage(answers, { a: record, b: {} })
    const isOrdered = () => calls.includes(`POST sessions/a/${job}`)
    for (const leaves of [true, false]) {
      answers[status] = [LOST]
      await open('a')
      pickLanguage(tab, 'de')
      confirmLanguageSwitch()
      if (leaves) await open('b')
      await soon(() => expect(takeToasts()).toEqual([NO_NETWORK]))
      await vi.advanceTimersByTimeAsync(30_000)
      expect([isOrdered(), takeToasts()]).toEqual([false, []])
      answers[status] = [{}]
      await soon(() => expect(isOrdered()).toBe(!leaves))
    }
  },
)

test('an error of one meeting never shows on another', async () => {
  const late: ((code: number) => void)[] = []
  const refusal = () => new Promise(resolve => late.push(resolve))
  const { calls } = meetingPage(
    {
      'POST sessions/a/translation': [refusal()],
      'GET meeting-summary/a?languageCode=en': [refusal()],
    },
    { a: transcribed, b: transcribed },
  )
  await open('a')
  openTab('summary')
  pickLanguage('translation', 'de')
  await vi.waitFor(() => expect(calls).toHaveLength(2))
  await open('b')
  const before = { meeting: shown(), detail: detail() }
  late.forEach(refuse => refuse(1002))
  await new Promise(resolve => setTimeout(resolve, 20))

  expect({ meeting: shown(), detail: detail() }).toEqual(before)
  expect(takeToasts()).toEqual([])
})

test('a transcript that was made elsewhere meanwhile is shown, not replaced', async () => {
  const records: Record<string, object> = { a: { status: 'RECORDING' } }
  const { calls, streams } = meetingPage({ 'GET sessions/a/asr-status': [{ status: 'COMPLETED' }] }, records)
  await open('a')
  records.a = transcribed
  pickLanguage('transcript', 'de')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  streams[0]?.send({ status: 'COMPLETED' })
  await settled()
  expect(shown()?.transcript).toHaveLength(1)
  expect(detail().picked.transcript).toBe('')
  expect(calls).toEqual(['GET sessions/a/asr-status'])
})

test('a transcript is ordered though another meeting is opened at once, or an order from elsewhere has failed', async () => {
  const { calls } = meetingPage(
    { 'POST sessions/a/asr': [null], 'POST sessions/b/asr': [null] },
    { a: {}, b: {}, 'b/asr-status': { status: 'FAILED' } },
  )
  await open('a')
  pickLanguage('transcript', 'de')
  await open('b')
  pickLanguage('transcript', 'de')
  await vi.waitFor(() => expect(calls.toSorted()).toEqual(['POST sessions/a/asr', 'POST sessions/b/asr']))
})

test('a summary keeps its old text until the new language is there, and is never served under the wrong one', async () => {
  const summary = (languageCode: string) => ({
    summaryStatus: 'COMPLETED',
    summaryContent: `Summary in ${languageCode}`,
    languageCode,
  })
  const { calls, streams } = meetingPage(
    {
      'GET meeting-summary/a?languageCode=en': [summary('en')],
      'POST meeting-summary/a/regenerate?languageCode=de&target=summary': [null],
      'GET meeting-summary/a?languageCode=de': [{ summaryStatus: 'GENERATING' }],
    },
    { a: transcribed, b: transcribed },
  )
  await open('a')
  openTab('summary')
  await settled()
  expect(detail().intel.summary.text).toBe('Summary in en')

  pickLanguage('summary', 'de')
  expect(detail().languageSwitch).toEqual({ tab: 'summary', code: 'de' })
  confirmLanguageSwitch()
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  expect(detail().intel.summary).toMatchObject({ text: 'Summary in en', status: 'GENERATING' })

  await open('b')
  expect(streams[0]?.signal.aborted).toBe(true)
  await open('a')
  openTab('summary')
  expect(detail().picked.summary).toBe('de')
  await vi.waitFor(() => expect(streams).toHaveLength(2))
  expect(detail().intel.summary).toMatchObject({ text: 'Summary in en', status: 'GENERATING' })
  streams[1]?.send(summary('de'))
  await settled()
  expect(detail().intel.summary.text).toBe('Summary in de')

  await open('b')
  await open('a')
  const asked = calls.length
  openTab('summary')
  expect(detail().intel.summary.text).toBe('Summary in de')
  expect(calls).toHaveLength(asked)
})

test('a summary stays when the transcript changes its language, and can be had in the new one', async () => {
  const records: Record<string, object> = { a: transcribed }
  const { calls } = meetingPage(
    {
      'GET meeting-summary/a?languageCode=en': [{ summaryStatus: 'COMPLETED', summaryContent: 'Old' }],
      'GET meeting-summary/a?languageCode=fr': [{ summaryStatus: 'NOT_STARTED' }],
      'POST meeting-summary/a/regenerate?languageCode=fr&target=summary': [7001],
    },
    records,
  )
  await open('a')
  openTab('summary')
  await settled()
  records.a = { ...transcribed, languageCode: 'fr' }
  await store().refreshMeeting('a')
  await settled()
  expect(calls).toContain('GET meeting-summary/a?languageCode=fr')
  expect(detail()).toMatchObject({ picked: { summary: 'en' }, intel: { summary: { text: 'Old' } } })
  pickLanguage('summary', 'fr')
  confirmLanguageSwitch()
  await settled()
  expect(calls.at(-1)).toContain('regenerate')
})

test('a summary is followed though another meeting was opened before its order had arrived', async () => {
  const status = 'meeting-summary/a?languageCode=en'
  const records: Record<string, object> = {
    a: transcribed,
    b: transcribed,
    [status]: { summaryStatus: 'NOT_STARTED' },
  }
  let arrive = (): void => undefined
  const order = new Promise<null>(resolve => {
    arrive = () => {
      records[status] = { summaryStatus: 'GENERATING' }
      resolve(null)
    }
  })
  const { streams } = meetingPage(
    { 'POST meeting-summary/a/generate?languageCode=en&target=summary': [order] },
    records,
  )
  await open('a')
  openTab('summary')
  await settled()
  meetingDetailActions.generateIntel('summary')
  await open('b')
  await open('a')
  openTab('summary')
  await new Promise(resolve => setTimeout(resolve, 20))
  arrive()
  await vi.waitFor(() => expect(streams).toHaveLength(1))
})

test('a picked language outlives the cache of texts, and goes with its meeting', async () => {
  meetingPage(
    {
      'GET meeting-summary/a?languageCode=de': [{ summaryStatus: 'NOT_STARTED' }],
      'DELETE sessions/a': [null],
    },
    { a: { ...transcribed, languageCode: '' }, b: transcribed },
  )
  await open('a')
  openTab('summary')
  pickLanguage('summary', 'de')
  store().reset()
  store().ensureCacheUserScope('user')
  useMeetingDataStore.setState({ meetings: ['a', 'b'].map(item) })
  await open('b')
  await open('a')
  expect(detail().picked.summary).toBe('de')
  await store().deleteMeeting('a')
  await open('a')
  expect(detail().picked.summary).toBe('')
})

test('a new summary that fails leaves the old one, and can be tried again', async () => {
  const { streams } = meetingPage(
    {
      'GET meeting-summary/a?languageCode=en': [{ summaryStatus: 'COMPLETED', summaryContent: 'Old' }],
      'POST meeting-summary/a/regenerate?languageCode=de&target=summary': [null],
      'POST meeting-summary/a/generate?languageCode=de&target=summary': [null],
    },
    { a: transcribed },
  )
  await open('a')
  openTab('summary')
  await settled()
  pickLanguage('summary', 'de')
  confirmLanguageSwitch()
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  streams[0]?.send({ summaryStatus: 'FAILED', errorMessage: 'The model gave up.' })
  await settled()
  expect(detail().intel.summary).toMatchObject({
    text: 'Old',
    status: 'FAILED',
    errorText: 'The model gave up.',
  })

  meetingDetailActions.generateIntel('summary')
  await vi.waitFor(() => expect(streams).toHaveLength(2))
  expect(detail().intel.summary.text).toBe('Old')
  streams[1]?.send({ summaryStatus: 'COMPLETED', summaryContent: 'Neu' })
  await settled()
  expect(detail().intel.summary).toMatchObject({ text: 'Neu', status: 'COMPLETED' })
})

test('a change of language that the cloud refuses leaves language and text as they were', async () => {
  meetingPage(
    {
      'GET meeting-summary/a?languageCode=en': [{ summaryStatus: 'COMPLETED', summaryContent: 'Old' }],
      'POST meeting-summary/a/regenerate?languageCode=de&target=summary': [7001],
    },
    { a: transcribed },
  )
  await open('a')
  openTab('summary')
  await settled()
  pickLanguage('summary', 'de')
  confirmLanguageSwitch()
  await settled()
  expect(detail().intel.summary).toMatchObject({ text: 'Old', status: 'COMPLETED' })
  expect(detail().picked.summary).toBe('')
  expect(takeToasts()).toEqual(['The result could not be made: Storage quota exceeded'])
})
