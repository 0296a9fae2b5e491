import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { spokenWords } from './live-lines'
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

test('the words of a meeting whose translation was switched on and off are put in order, none twice', () => {
  const said = (time: string, text: string, errCode = '0') => ({ ...line(text, text), time, errCode })
  const transcript = [said('00:01', 'Good'), said('09:58', 'So the', '1'), said('10:20', 'Yes', '1')]
  const translation = [
    said('09:58', 'So the window'),
    said('10:05', 'Is May'),
    said('10:20', 'Yes, but', '1'),
  ]
  const words = spokenWords(transcript, translation).map(({ text }) => text)
  expect(words).toEqual(['Good', 'So the window', 'Is May', 'Yes, but'])
})

test('no line of an ended meeting reaches the next one', () => {
  store().setLiveMeeting(meeting)
  store().setLiveTranscriptAudioLanId('fr')
  store().upsertLiveTranscriptLine(line('a', 'late'))
  store().setLiveMeeting(null)
  vi.runAllTimers()
  expect(texts()).toEqual([])
  expect(store().liveTranscriptAudioLanId).toBe('fr')
})
