import { fieldsOf, flag, identified, listOf, number, oneOf, text } from '../base/read-record'
import { formatElapsedMinutes } from './format-elapsed-minutes'
import type { LiveMeeting } from './live-meeting-store'
import {
  countFields,
  pinTime,
  readProcessStatus,
  type ManualCounts,
  type ProcessStatus,
  type SessionDetail,
  type SessionEntry,
} from './session-records'

/** "live" also stands for a state that isn't known yet. */
export type SessionStatus = 'live' | 'processing' | 'completed'

export interface MeetingTranscriptLine {
  id: string
  /** "" when the cloud knows none. */
  speaker: string
  text: string
  /** "mm:ss" since the recording began. */
  time: string
  translation?: string
}

/** One recorded meeting as lists and details show it. */
export interface MeetingListItem extends ManualCounts {
  id: string
  title: string
  /** As the cloud wrote it. */
  date: string
  durationSeconds?: number
  pinned: boolean
  pinTime: string | number | null
  /** "" when unknown, like `fromLan` and `toLan`. */
  language: string
  fromLan: string
  toLan: string
  sessionStatus: SessionStatus
  transcriptStatus: ProcessStatus
  /** Empty until the detail is loaded. */
  transcript: MeetingTranscriptLine[]
  translationStatus: ProcessStatus
  translation: MeetingTranscriptLine[]
  /** What was said, as it was heard live. Takes the transcript's place until that is complete. */
  heard?: MeetingTranscriptLine[]
  /** The language that the live lines were translated into. It stays chosen until the meeting has a translation. */
  liveTarget?: string
}

const NOT_LOADED = {
  transcriptStatus: 'NOT_STARTED',
  transcript: [],
  translationStatus: 'NOT_STARTED',
  translation: [],
} satisfies Partial<MeetingListItem>

/** The meeting without its lines, which are loaded again when it is selected. */
export const withoutLines = (meeting: MeetingListItem): MeetingListItem => ({ ...meeting, ...NOT_LOADED })

const trimmed = (value: string | undefined): string => value?.trim() ?? ''

/** Null for an entry without an id: nothing could be done with it. */
export function toMeetingListItem(entry: SessionEntry): MeetingListItem | null {
  const id = trimmed(entry.sessionId ?? entry.id)
  if (!id) return null
  return {
    id,
    title: entry.sessionName || entry.description || id,
    date: entry.createdAt || entry.startTime || '',
    durationSeconds: entry.recordingDuration ?? entry.duration,
    manualAsrTriggerCount: entry.manualAsrTriggerCount,
    pinned: entry.pinned ?? false,
    pinTime: entry.pinTime ?? null,
    language: trimmed(entry.languageCode || entry.language),
    fromLan: trimmed(entry.fromLan),
    toLan: trimmed(entry.toLan),
    sessionStatus: normalizeSessionStatus(entry.status),
    ...NOT_LOADED,
  }
}

/** The meeting in progress, before the cloud's list has it. */
export function toUnlistedMeeting(live: LiveMeeting | null): MeetingListItem {
  const language = live?.sourceLang ?? ''
  return {
    id: live?.sessionId.trim() ?? '',
    title: live?.title.trim() || '-',
    date: '',
    pinned: false,
    pinTime: null,
    language,
    fromLan: language,
    toLan: live?.targetLang || language,
    sessionStatus: 'live',
    ...NOT_LOADED,
  }
}

export function mergeMeetingDetail(item: MeetingListItem, detail: SessionDetail): MeetingListItem {
  const { asr, translation } = detail
  const transcriptStatus = asr?.processStatus ?? 'NOT_STARTED'
  return {
    ...item,
    ...countsOf(detail, item),
    id: item.id || trimmed(detail.sessionId),
    title: detail.sessionName || item.title,
    date: detail.createdAt || item.date,
    durationSeconds: detail.recordingDuration ?? item.durationSeconds,
    pinned: detail.pinned ?? item.pinned,
    pinTime: detail.pinTime === undefined ? item.pinTime : detail.pinTime,
    language: trimmed(detail.languageCode || detail.language),
    fromLan: trimmed(translation?.fromLan) || trimmed(detail.fromLan),
    toLan: trimmed(translation?.toLan) || trimmed(detail.toLan),
    sessionStatus: deriveDetailSessionStatus(detail, transcriptStatus, item.sessionStatus),
    transcriptStatus,
    transcript: parseTranscriptLines(asr?.fullText),
    heard: transcriptStatus === 'COMPLETED' ? undefined : item.heard,
    translationStatus: translation?.processStatus ?? 'NOT_STARTED',
    translation: parseTranslationLines(translation?.fullText),
  }
}

const COUNTS = Object.keys(countFields) as (keyof ManualCounts)[]
const countsOf = (fresh: ManualCounts, known: ManualCounts): ManualCounts =>
  Object.fromEntries(COUNTS.map(count => [count, fresh[count] ?? known[count]]))

/**
 * The fresh list entry with what the list doesn't tell: the transcript that was loaded before, what is known of its
 * recording, and perhaps that the meeting is over.
 */
export function withKnownRecord(fresh: MeetingListItem, known?: MeetingListItem): MeetingListItem {
  if (!known) return fresh
  const isOver = fresh.sessionStatus === 'live' && known.sessionStatus === 'processing'
  const { heard, liveTarget } = known
  const entry = { ...fresh, heard, liveTarget, ...(isOver && { sessionStatus: known.sessionStatus }) }
  if (!hasMeetingTranscriptData(known)) return entry
  const { transcriptStatus, transcript, translationStatus, translation } = known
  return {
    ...entry,
    ...countsOf(fresh, known),
    transcriptStatus,
    transcript,
    translationStatus,
    translation,
    fromLan: known.fromLan || fresh.fromLan,
    toLan: known.toLan || fresh.toLan,
    language: known.language || fresh.language,
  }
}

/** One line of a transcript's `fullText`, as JSON. */
interface StoredLine {
  /** Milliseconds since the recording began. */
  s?: number
  i?: string
  text?: string
  translatedText?: string
  trans?: string
  translation?: string
}
const readStoredLine = fieldsOf<StoredLine>({
  s: number,
  i: text,
  text,
  translatedText: text,
  trans: text,
  translation: text,
})

export const parseTranscriptLines = (fullText?: string): MeetingTranscriptLine[] =>
  readStoredLines(fullText, toTranscriptLine)

export const parseTranslationLines = (fullText?: string): MeetingTranscriptLine[] =>
  readStoredLines(fullText, (stored, id) => ({
    ...toTranscriptLine(stored, id),
    translation: stored.translatedText ?? stored.trans ?? stored.translation,
  }))

function readStoredLines(
  fullText: string | undefined,
  toLine: (stored: StoredLine, id: string) => MeetingTranscriptLine,
): MeetingTranscriptLine[] {
  const lines = fullText?.split('\n').filter(line => line.trim()) ?? []
  return lines.flatMap((line, index) => {
    try {
      const stored = readStoredLine(JSON.parse(line))
      return stored ? [toLine(stored, String(index))] : []
    } catch {
      // A damaged line is left out; the others are shown.
      return []
    }
  })
}

const toTranscriptLine = (
  { s = 0, i, text: spoken = '' }: StoredLine,
  id: string,
): MeetingTranscriptLine => ({ id, speaker: trimmed(i), text: spoken, time: formatElapsedMinutes(s / 1000) })

const readLines = listOf(
  identified<MeetingTranscriptLine>(
    fieldsOf<MeetingTranscriptLine>({ id: text, speaker: text, text, time: text, translation: text }),
    () => ({ speaker: '', text: '', time: '' }),
  ),
)

/** A meeting that was kept by an earlier start, perhaps of another version. */
export const readKeptMeeting = identified<MeetingListItem>(
  fieldsOf<MeetingListItem>({
    ...countFields,
    id: text,
    title: text,
    date: text,
    durationSeconds: number,
    pinned: flag,
    pinTime,
    language: text,
    fromLan: text,
    toLan: text,
    sessionStatus: oneOf<SessionStatus>('live', 'processing', 'completed'),
    transcriptStatus: readProcessStatus,
    transcript: readLines,
    translationStatus: readProcessStatus,
    translation: readLines,
    heard: readLines,
    liveTarget: text,
  }),
  () => ({
    title: '-',
    date: '',
    pinned: false,
    pinTime: null,
    language: '',
    fromLan: '',
    toLan: '',
    sessionStatus: 'completed',
    ...NOT_LOADED,
  }),
)

const SESSION_COMPLETED = ['COMPLETED', 'DONE', 'FINISHED', 'FAILED']
const SESSION_PROCESSING = [
  'PROCESSING',
  'UPLOADING',
  'POLLING',
  'RUNNING',
  'TRANSCRIBING',
  'PENDING',
  'RECORDING_FILE_PROCESSING',
  'ASR_PROCESSING',
]

export function normalizeSessionStatus(cloudStatus?: string): SessionStatus {
  const status = trimmed(cloudStatus).toUpperCase()
  if (SESSION_COMPLETED.includes(status)) return 'completed'
  return SESSION_PROCESSING.includes(status) ? 'processing' : 'live'
}

/** The transcription tells more about a meeting's state than the session's own status. */
function deriveDetailSessionStatus(
  { status, recordingDuration }: SessionDetail,
  transcriptStatus: ProcessStatus,
  current: SessionStatus,
): SessionStatus {
  if (isTranscriptStatusInFlight(transcriptStatus)) return 'processing'
  if (transcriptStatus === 'COMPLETED' || transcriptStatus === 'FAILED') return 'completed'
  const fromCloud = normalizeSessionStatus(status)
  // The transcription of a recording that has ended may not have begun yet. Without any sound there will be none.
  const isSilent = fromCloud === 'completed' && recordingDuration === 0
  return current === 'processing' && !isSilent ? 'processing' : fromCloud
}

export const isTranscriptStatusInFlight = (status: string): boolean =>
  ['UPLOADING', 'PROCESSING', 'POLLING'].includes(status)

/** Whether the cloud is making a transcript or a translation, or has made it. */
export const isOrdered = (status: string): boolean =>
  status === 'COMPLETED' || isTranscriptStatusInFlight(status)

export const isMeetingProcessing = (sessionStatus: SessionStatus, transcriptStatus: ProcessStatus): boolean =>
  sessionStatus === 'processing' || isTranscriptStatusInFlight(transcriptStatus)

/** Whether the meeting is being recorded. What has a length is over, whatever the cloud calls its state. */
export const isBeingRecorded = ({ sessionStatus, durationSeconds }: MeetingListItem): boolean =>
  sessionStatus === 'live' && !durationSeconds

/** Whether the recording ended before there was any sound. Nothing will be made of it. */
export const isSilent = ({
  sessionStatus,
  transcriptStatus,
  durationSeconds,
  heard,
}: MeetingListItem): boolean =>
  sessionStatus === 'completed' &&
  transcriptStatus === 'NOT_STARTED' &&
  durationSeconds === 0 &&
  !heard?.length

/** Whether there is something to translate and to summarise. */
export const hasTranscript = ({ transcriptStatus, transcript }: MeetingListItem): boolean =>
  transcriptStatus === 'COMPLETED' && transcript.length > 0

export const hasMeetingTranscriptData = (meeting: MeetingListItem): boolean =>
  meeting.transcriptStatus !== 'NOT_STARTED' ||
  meeting.translationStatus !== 'NOT_STARTED' ||
  meeting.transcript.length > 0 ||
  meeting.translation.length > 0
