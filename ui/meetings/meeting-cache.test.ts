import { expect, test, vi } from 'vitest'
import { meetingCacheStorage, type CachedMeetings } from './meeting-cache'
import type { MeetingListItem } from './meeting-records'

const meeting = (id: string): MeetingListItem => ({
  id,
  title: id,
  date: '',
  pinned: false,
  pinTime: null,
  language: '',
  fromLan: '',
  toLan: '',
  sessionStatus: 'completed',
  transcriptStatus: 'COMPLETED',
  transcript: [{ id: '0', speaker: '', text: 'x'.repeat(1000), time: '00:00' }],
  translationStatus: 'NOT_STARTED',
  translation: [],
})
const intel = (text: string) => ({
  summaryMarkdown: text.repeat(1000),
  mindMapRaw: '',
  intelOutputLangByTab: {},
  intelTextLangByTab: {},
})
const state = {
  meetings: [meeting('a'), meeting('b')],
  selectedId: 'a',
  intelCacheBySessionId: { old: intel('o'), newer: intel('n') },
} as unknown as CachedMeetings

function storageOf(capacity: number) {
  const entries = new Map<string, string>()
  const setItem = (key: string, value: string) => {
    if (value.length > capacity) throw new DOMException('full', 'QuotaExceededError')
    entries.set(key, value)
  }
  return { setItem, getItem: (key: string) => entries.get(key) ?? null } as unknown as Storage
}

test.each<[capacity: number, open: number, other: number, summaries: string[]]>([
  [10_000, 1, 1, ['old', 'newer']],
  [4500, 1, 0, ['old', 'newer']],
  [3500, 1, 0, ['newer']],
  [1500, 0, 0, []],
])('%i characters hold what is dearest to the reader', (capacity, open, other, summaries) => {
  vi.useFakeTimers()
  const storage = storageOf(capacity)
  const cache = meetingCacheStorage(storage)
  cache.setItem('meetings', { state })
  cache.setItem('meetings', { state })
  expect(cache.getItem('meetings')).toBeNull()
  vi.runAllTimers()
  vi.useRealTimers()

  const kept = cache.getItem('meetings') as { state: CachedMeetings }
  expect(kept.state.meetings.map(({ transcript }) => transcript.length)).toEqual([open, other])
  expect(Object.keys(kept.state.intelCacheBySessionId)).toEqual(summaries)
  expect(kept.state.selectedId).toBe('a')
})

// The open meeting is kept twice: of these lines, 28,000 a meeting just fit.
test.each([
  { lines: 28_000, summary: 1000, kept: { lines: [28_000, 28_000], summaries: 6 } },
  { lines: 30_000, summary: 1_000_000, kept: { lines: [30_000, 0], summaries: 2 } },
])('only what fits is turned into text: $lines lines a meeting, $summary signs a summary', sizes => {
  const line = { id: '0', speaker: '', text: '好的。', time: '00:00' }
  const transcript = Array.from({ length: sizes.lines }, () => line)
  const summaries = Array.from('abcdef', id => [id, intel('要'.repeat(sizes.summary / 1000))] as const)
  const long = {
    ...state,
    meetings: state.meetings.map(short => ({ ...short, transcript })),
    intelCacheBySessionId: Object.fromEntries(summaries),
  }
  vi.useFakeTimers()
  const cache = meetingCacheStorage(storageOf(Infinity))
  const stringify = vi.spyOn(JSON, 'stringify')
  cache.setItem('meetings', { state: long })
  vi.runAllTimers()
  vi.useRealTimers()
  expect(stringify).toHaveBeenCalledOnce()
  stringify.mockRestore()

  const { state: kept } = cache.getItem('meetings') as { state: CachedMeetings }
  expect({
    lines: kept.meetings.map(meeting => meeting.transcript.length),
    summaries: Object.keys(kept.intelCacheBySessionId).length,
  }).toEqual(sizes.kept)
})

test('earlier versions find the open meeting where they look for it, and theirs is found', () => {
  vi.useFakeTimers()
  const storage = storageOf(10_000)
  const cache = meetingCacheStorage(storage)
  cache.setItem('meetings', { state })
  vi.runAllTimers()
  vi.useRealTimers()
  const stored = JSON.parse(storage.getItem('meetings') ?? '') as { state: object }
  expect(stored.state).toMatchObject({ activeMeeting: { id: 'a' }, lastSelectedMeetingId: 'a' })

  const unlisted = { ...stored.state, activeMeeting: meeting('live') }
  storage.setItem('meetings', JSON.stringify({ state: unlisted }))
  expect(cache.getItem('meetings')).toMatchObject({
    state: { meetings: [{ id: 'a' }, { id: 'b' }, { id: 'live' }], selectedId: 'live' },
  })
})
