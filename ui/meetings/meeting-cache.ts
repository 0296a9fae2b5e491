import type { PersistStorage } from 'zustand/middleware'
import { fieldsOf, flag, listOf, mapOf, number, text, type Read } from '../base/read-record'
import { findMeeting, type MeetingList } from './meeting-list-rules'
import {
  readKeptMeeting,
  withoutLines,
  type MeetingListItem,
  type MeetingTranscriptLine,
} from './meeting-records'
import type { IntelTab } from './meeting-service'

/** What is remembered of a meeting's summary and mind map. */
export interface MeetingIntelCacheEntry {
  summaryMarkdown: string
  mindMapRaw: string
  /** The language that each text was made in. The user may have picked another one since. */
  intelTextLangByTab: Partial<Record<IntelTab, string>>
}

/** A meeting's recording as the player needs it. */
export interface RecordingPlaybackEntry {
  recordingId: string
  format: string | null
  sampleRate: number | null
  listDurationSec: number | null
}

/** What survives a restart. */
export interface CachedMeetings extends Omit<MeetingList, 'unconfirmed' | 'pagesInVain'> {
  cacheUserId: string | null
  intelCacheBySessionId: Record<string, MeetingIntelCacheEntry>
  recordingPlaybackBySessionId: Record<string, RecordingPlaybackEntry>
  persistAppVersion: string | null
}

export const NOTHING_CACHED: CachedMeetings = {
  meetings: [],
  selectedId: null,
  meetingPage: -1,
  meetingHasNext: true,
  cacheUserId: null,
  intelCacheBySessionId: {},
  recordingPlaybackBySessionId: {},
  persistAppVersion: null,
}

/** The form in the storage. The open meeting stands there twice: when space is short, only this record has its lines. */
interface StoredMeetings extends Omit<CachedMeetings, 'selectedId'> {
  activeMeeting: MeetingListItem | null
}

const readTexts = fieldsOf<MeetingIntelCacheEntry>({
  summaryMarkdown: text,
  mindMapRaw: text,
  intelTextLangByTab: fieldsOf<MeetingIntelCacheEntry['intelTextLangByTab']>({
    summary: text,
    mindmap: text,
  }),
})
const readRecordingFields = fieldsOf<RecordingPlaybackEntry>({
  recordingId: text,
  format: text,
  sampleRate: number,
  listDurationSec: number,
})
const readRecording: Read<RecordingPlaybackEntry> = value => {
  const {
    recordingId,
    format = null,
    sampleRate = null,
    listDurationSec = null,
  } = readRecordingFields(value) ?? {}
  return recordingId ? { recordingId, format, sampleRate, listDurationSec } : undefined
}

const readFields = fieldsOf<StoredMeetings>({
  meetings: listOf(readKeptMeeting),
  activeMeeting: readKeptMeeting,
  meetingPage: number,
  meetingHasNext: flag,
  cacheUserId: text,
  intelCacheBySessionId: mapOf(value => mergeIntel(undefined, readTexts(value) ?? {})),
  recordingPlaybackBySessionId: mapOf(readRecording),
  persistAppVersion: text,
})
const readStored = fieldsOf<{ state: Partial<StoredMeetings> }>({ state: readFields })

function fromStorage({ meetings = [], activeMeeting, ...others }: Partial<StoredMeetings>): CachedMeetings {
  const records = new Map(meetings.map(meeting => [meeting.id, meeting]))
  if (activeMeeting) records.set(activeMeeting.id, activeMeeting)
  const selectedId = activeMeeting?.id ?? null
  return { ...NOTHING_CACHED, ...others, meetings: [...records.values()], selectedId }
}

const toStorage = ({ selectedId, ...others }: CachedMeetings) => ({
  ...others,
  activeMeeting: findMeeting(others.meetings, selectedId) ?? null,
  lastSelectedMeetingId: selectedId,
})

/** Adds fresh results to those already cached. Empty ones never erase a cached text. */
export function mergeIntel(
  cached: MeetingIntelCacheEntry | undefined,
  entry: Partial<MeetingIntelCacheEntry>,
): MeetingIntelCacheEntry {
  return {
    summaryMarkdown: entry.summaryMarkdown?.trim() ? entry.summaryMarkdown : (cached?.summaryMarkdown ?? ''),
    mindMapRaw: entry.mindMapRaw?.trim() ? entry.mindMapRaw : (cached?.mindMapRaw ?? ''),
    intelTextLangByTab: { ...cached?.intelTextLangByTab, ...entry.intelTextLangByTab },
  }
}

const CACHED = Object.keys(NOTHING_CACHED) as (keyof CachedMeetings)[]

export const whatIsCached = (state: CachedMeetings): CachedMeetings =>
  Object.fromEntries(CACHED.map(field => [field, state[field]])) as unknown as CachedMeetings

const WRITE_DELAY_MS = 1000
/** A page may store about 5 million characters. The cache leaves room for data that can't be loaded again. */
const MOST_CHARS = 4_500_000

/**
 * Keeps the meetings in the page's storage. A cache of many transcripts takes time to write and may not fit:
 * changes are written together, a second after the last one, and never fail the action that made them.
 */
export function meetingCacheStorage(storage: Storage = localStorage): PersistStorage<CachedMeetings> {
  let waiting: (() => void) | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const writeNow = () => {
    clearTimeout(timer)
    waiting?.()
    waiting = undefined
  }
  let isPageLeft = false
  globalThis.addEventListener?.('pagehide', () => {
    isPageLeft = true
    writeNow()
  })

  return {
    getItem(name) {
      try {
        const stored: unknown = JSON.parse(storage.getItem(name) ?? 'null')
        const cached = readStored(stored)
        return cached ? { state: fromStorage(cached.state ?? {}) } : null
      } catch {
        return null // damaged: the cloud has everything
      }
    },
    setItem(name, { state, version }) {
      waiting = () => writeWhatFits(storage, name, state, version)
      clearTimeout(timer)
      // A meeting that ends with the page adds what was heard at the very last.
      if (isPageLeft) writeNow()
      else timer = setTimeout(writeNow, WRITE_DELAY_MS)
    },
    removeItem(name) {
      waiting = undefined
      storage.removeItem(name)
    },
  }
}

function writeWhatFits(storage: Storage, name: string, all: CachedMeetings, version?: number): void {
  let failure: unknown = 'too large'
  for (const state of smallerAndSmaller(toStorage(all))) {
    // What was read in a long session would take the page up to a second, only to find that it doesn't fit.
    if (leastLength(state) > MOST_CHARS) continue
    const text = JSON.stringify({ state, version })
    if (text.length > MOST_CHARS) continue
    try {
      storage.setItem(name, text)
      return
    } catch (error) {
      failure = error
    }
  }
  console.warn('[Meetings] The list could not be kept for the next start:', failure)
}

const EMPTY_LINE = JSON.stringify({ id: '', speaker: '', text: '', time: '' })

const lengthOfLine = ({ id, speaker, text, time, translation = '' }: MeetingTranscriptLine): number =>
  EMPTY_LINE.length + id.length + speaker.length + text.length + time.length + translation.length

/** How long the state is at least when it is written: what is escaped there counts as one character here. */
function leastLength({ meetings, activeMeeting, intelCacheBySessionId }: StoredMeetings): number {
  let chars = 0
  for (const { transcript, translation, heard = [] } of [meetings, activeMeeting ?? []].flat())
    for (const lines of [transcript, translation, heard])
      for (const line of lines) chars += lengthOfLine(line)
  for (const { summaryMarkdown, mindMapRaw } of Object.values(intelCacheBySessionId))
    chars += summaryMarkdown.length + mindMapRaw.length
  return chars
}

/**
 * Smaller and smaller versions of the cache: first without the lines of unselected meetings, then without summaries
 * (the oldest go first), at last without the lines of the selected meeting.
 */
function* smallerAndSmaller(state: StoredMeetings): Generator<StoredMeetings> {
  yield state
  let rest = { ...state, meetings: state.meetings.map(withoutLines) }
  yield rest
  const intel = Object.entries(state.intelCacheBySessionId)
  while (intel.length > 0) {
    intel.splice(0, Math.ceil(intel.length / 4))
    rest = { ...rest, intelCacheBySessionId: Object.fromEntries(intel) }
    yield rest
  }
  if (rest.activeMeeting) yield { ...rest, activeMeeting: withoutLines(rest.activeMeeting) }
}
