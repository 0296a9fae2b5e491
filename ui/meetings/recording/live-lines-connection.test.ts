import { beforeEach, expect, test, vi } from 'vitest'
import { fakePage } from '../../base/cloud/fake-page'
import { carryOutHudAction } from '../hud/hud-actions'
import { speakLanguage } from '../live/live-languages'
import { openLiveTab, pickLiveLanguage } from '../live/live-tabs'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { LiveLinesConnection } from './live-lines-connection'

const nothing = () => undefined
const store = useLiveMeetingStore.getState()

let lines: LiveLinesConnection
/** How often the cloud has proved that it hears the meeting. */
let signsOfLife: number
/** Actions that the cloud was asked for. */
let asked: string[]
let connections: number
let socket: EventTarget

beforeEach(() => {
  fakePage()
  vi.useFakeTimers()
  asked = []
  connections = 0
  vi.stubGlobal('WebSocket', function () {
    connections += 1
    const send = (request: string) => asked.push((JSON.parse(request) as { action: string }).action)
    return (socket = Object.assign(new EventTarget(), { OPEN: 1, readyState: 1, send, close: nothing }))
  })
  const meeting = { sessionId: 's', deviceSn: 'k', sourceLang: 'de' } as LiveMeeting
  store.setLiveMeeting(null)
  store.setLiveMeeting(meeting)
  speakLanguage('de')
  signsOfLife = 0
  lines = new LiveLinesConnection(meeting, { onLine: () => (signsOfLife += 1), onOver: nothing })
  open()
})

const say = (message: object) =>
  socket.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(message) }))

function open(): void {
  vi.runAllTimers()
  socket.dispatchEvent(new Event('open'))
  say({ type: 'connected' })
}

function openTab(tab: 'transcript' | 'translation'): void {
  openLiveTab(tab)
  lines.subscribe()
}

function translateInto(language: string): void {
  pickLiveLanguage('translation', language)
  lines.subscribe()
}

test('a translation into the spoken language begins with its button or in the floating window, and goes on after that', () => {
  openTab('translation')
  pickLiveLanguage('translation', 'de')
  carryOutHudAction({ name: 'expand' })
  lines.reopen()
  open()
  expect(asked.splice(0)).toEqual(['subscribe_asr', 'subscribe_asr'])

  store.setSkipSameLangTranslationSubscribeOnce(false) // as the button does
  lines.resubscribe()
  openTab('transcript')
  openTab('translation')
  expect(asked.splice(0)).toEqual(['subscribe_translation', 'subscribe_asr', 'subscribe_translation'])

  pickLiveLanguage('transcript', 'de')
  openTab('transcript')
  openTab('translation')
  expect(asked.splice(0)).toEqual(['subscribe_asr'])
  carryOutHudAction({ name: 'translationTarget', code: 'de' })
  lines.subscribe()
  expect(asked).toEqual(['subscribe_translation'])
})

/** A sentence that is being said, as far as each kind of lines has it. */
const hear = (kind: 'asr' | 'translation', result: string) =>
  say({
    type: `${kind}_result`,
    data: { result, trans: `[it] ${result}`, errCode: /[.。]$/.test(result) ? '0' : '1' },
  })

function shown(): string[] {
  store.flushLiveLinesNow()
  const { liveTranscriptLines, liveNewestLine } = useLiveMeetingStore.getState()
  expect(liveNewestLine).toBe(liveTranscriptLines.at(-1))
  return liveTranscriptLines.map(({ text, translation }) => (translation ? `${text} ${translation}` : text))
}

test('each sentence stands there once, though the cloud goes on with all that it was ever asked for', () => {
  hear('asr', 'Guten')
  openTab('translation')
  translateInto('it')
  hear('asr', 'Guten Morgen')
  hear('translation', '')
  hear('asr', 'Guten Morgen.')
  expect(shown()).toEqual(['Guten Morgen.'])

  for (const kind of ['translation', 'asr'] as const) hear(kind, 'Wir')
  translateInto('fr')
  for (const kind of ['asr', 'translation', 'asr'] as const) hear(kind, 'Wir haben Zeit.')
  expect(shown()).toEqual(['Guten Morgen.', 'Wir haben Zeit. [it] Wir haben Zeit.'])

  openTab('transcript')
  hear('translation', 'Wer')
  for (const result of ['Wer beginnt.', 'Ich.'])
    for (const kind of ['asr', 'translation'] as const) hear(kind, result)
  expect(shown().slice(2)).toEqual(['Wer beginnt. [it] Wer beginnt.', 'Ich.'])
  expect(signsOfLife).toBe(13)
})

test.each([
  ['asr', 'translation'],
  ['translation', 'asr'],
] as const)(
  'a sentence stays one line when its translation is switched off and %s comes first',
  (...kinds) => {
    openTab('translation')
    translateInto('it')
    hear('translation', 'Wir')
    openTab('transcript')
    for (const result of ['Wir haben', 'Wir haben Zeit.', 'Wer beginnt.'])
      for (const kind of kinds) hear(kind, result)
    expect(shown()).toHaveLength(2)
  },
)

test('what was said before the translation was switched off still comes, and only translated, behind a short answer', () => {
  openTab('translation')
  translateInto('it')
  hear('translation', '我们先看一下预算。')
  // "谁来写报告。" is being said, and its translation comes seconds later.
  openTab('transcript')
  hear('asr', '我。')
  for (const result of ['谁来写报告。', '我。']) hear('translation', result)
  for (const kind of ['asr', 'translation'] as const) hear(kind, '好的。')
  hear('translation', '好的，谢谢。')
  expect(shown()).toEqual([
    '我们先看一下预算。 [it] 我们先看一下预算。',
    '我。 [it] 我。',
    '谁来写报告。 [it] 谁来写报告。',
    '好的。',
  ])
})

test('lines that are interrupted are asked for again, but not every moment', () => {
  vi.advanceTimersByTime(10_000)
  const interrupt = () => {
    say({ type: 'recording_event', data: { event: 'INTERRUPTED' } })
    open()
  }
  lines.reopen()
  open()
  connections = 0
  interrupt()
  expect(connections).toBe(1)
  vi.advanceTimersByTime(1000)
  interrupt()
  expect(connections).toBe(1)
  vi.advanceTimersByTime(2000)
  interrupt()
  expect(connections).toBe(2)
})
