/*
 * Tests how live lines travel through the store: they wait in queues, a timer merges them into the
 * lists, and a visible floating window has them merged at once. The timers are faked, so a test
 * decides when the waiting lines arrive. All tests share the one store, which is reset after each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useLiveMeetingStore, type LiveMeeting } from './live-meeting-store'

const meeting: LiveMeeting = {
  title: 'Weekly planning',
  mode: 'realtime',
  sourceLang: 'en',
  targetLang: 'de',
  micId: '',
  speakerDiarization: true,
  sessionId: 'session-1',
  deviceSn: 'KVC20',
}
const line = (id: string, text: string) => ({ id, text, speaker: '1', time: '00:01', errCode: '0' })
const store = () => useLiveMeetingStore.getState()
const texts = () => store().liveTranscriptLines.map(({ text }) => text)

// The toasts ask for frames; there are none outside a browser.
vi.stubGlobal('requestAnimationFrame', () => 0)
vi.stubGlobal('cancelAnimationFrame', () => undefined)
beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterEach(() => {
  // Also cancels a waiting merge, so it must run while the timers are still the faked ones.
  store().setLiveMeeting(null)
  vi.useRealTimers()
})

test('a burst of lines changes the store once, and a line that grows keeps its place', () => {
  store().upsertLiveTranscriptLine(line('a', 'So the'))
  store().upsertLiveTranscriptLine(line('b', 'Yes'))
  vi.runAllTimers()

  const changes = vi.fn<() => void>()
  const stop = useLiveMeetingStore.subscribe(changes)
  store().upsertLiveTranscriptLine(line('a', 'So the window'))
  store().upsertLiveTranscriptLine(line('a', 'So the window is May'))
  store().upsertLiveTranscriptLine(line('c', 'Good'))
  // Nothing has been merged yet: the three new lines wait for the timer.
  expect(texts()).toEqual(['So the', 'Yes'])
  vi.runAllTimers()
  stop()

  expect(changes).toHaveBeenCalledTimes(1)
  expect(texts()).toEqual(['So the window is May', 'Yes', 'Good'])
  expect(store().liveNewestLine?.text).toBe('Good')
})

test('the floating window gets waiting lines before it shows and each new one at once', () => {
  store().upsertLiveTranscriptLine(line('a', 'one'))
  store().setHudWindowVisible(true)
  expect(texts()).toEqual(['one'])
  store().upsertLiveTranscriptLine(line('b', 'two'))
  expect(texts()).toEqual(['one', 'two'])
})

test('what is said while it is translated is in the transcript, too, each line once and none of them anew', () => {
  const { upsertLiveTranscriptLine: hear, upsertLiveTranslationLine: translate } = store()
  hear(line('a', 'Good'))
  hear(line('b', 'So the'))
  translate(line('b', 'So the window'))
  translate(line('c', 'Yes'))
  vi.runAllTimers()
  const before = store().liveTranscriptLines
  // A line that is only heard leaves the translation alone, so "c" stays "Yes" there and becomes
  // "Yes, but" in the transcript.
  hear(line('c', 'Yes, but'))
  vi.runAllTimers()
  expect(texts()).toEqual(['Good', 'So the window', 'Yes, but'])
  // Compares identity: the list is copied, but an unchanged line must remain the same object.
  expect(store().liveTranscriptLines[1]).toBe(before[1])
  expect(store().liveTranslationLines.map(({ text }) => text)).toEqual(['So the window', 'Yes'])
})

test('no line of an ended meeting reaches the next one', () => {
  store().setLiveMeeting(meeting)
  store().setLiveTranscriptAudioLanId('fr')
  store().upsertLiveTranscriptLine(line('a', 'late'))
  store().setLiveMeeting(null)
  vi.runAllTimers()
  expect(texts()).toEqual([])
  // The spoken language isn't among the fields that the end of a meeting resets.
  expect(store().liveTranscriptAudioLanId).toBe('fr')
})
