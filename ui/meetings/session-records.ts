import {
  fieldsOf,
  flag,
  isRecord,
  listOf,
  mark,
  number,
  oneOf,
  text,
  truthy,
  type Read,
} from '../base/read-record'

/** How far the cloud is with a transcript or a translation. */
export type ProcessStatus = 'NOT_STARTED' | 'UPLOADING' | 'PROCESSING' | 'POLLING' | 'COMPLETED' | 'FAILED'

/** How often the user had a result made anew. The cloud allows it once. */
export interface ManualCounts {
  manualAsrTriggerCount?: number
  manualTransTriggerCount?: number
  manualSummaryTriggerCount?: number
  manualMindMapTriggerCount?: number
}

/** A meeting in the cloud's list. */
export interface SessionEntry extends ManualCounts {
  sessionId?: string
  id?: string
  sessionName?: string
  description?: string
  createdAt?: string
  startTime?: string
  recordingDuration?: number
  duration?: number
  pinned?: boolean
  pinTime?: string | number | null
  languageCode?: string
  language?: string
  status?: string
  fromLan?: string
  toLan?: string
}

export interface SessionDetail extends SessionEntry {
  asr?: { processStatus?: ProcessStatus; fullText?: string }
  translation?: { processStatus?: ProcessStatus; fullText?: string; fromLan?: string; toLan?: string }
}

export interface SessionListPage {
  content: SessionEntry[]
  hasNext: boolean
}

export interface MeetingRecording {
  id?: string
  /** Seconds. */
  duration?: number
  format?: string
  sampleRate?: number
}

export const readProcessStatus: Read<ProcessStatus> = oneOf(
  'NOT_STARTED',
  'UPLOADING',
  'PROCESSING',
  'POLLING',
  'COMPLETED',
  'FAILED',
)

/** A time as the cloud wrote it; milliseconds are made readable. */
const writtenTime: Read<string> = value =>
  typeof value === 'number' ? new Date(value).toLocaleString() : text(value)

export const pinTime: Read<string | number | null> = value => (value === null ? null : mark(value))

export const countFields = {
  manualAsrTriggerCount: number,
  manualTransTriggerCount: number,
  manualSummaryTriggerCount: number,
  manualMindMapTriggerCount: number,
}

const entryFields = {
  ...countFields,
  sessionId: text,
  id: text,
  sessionName: text,
  description: text,
  createdAt: writtenTime,
  startTime: writtenTime,
  recordingDuration: number,
  duration: number,
  pinned: truthy,
  pinTime,
  languageCode: text,
  language: text,
  status: text,
  fromLan: text,
  toLan: text,
}

const readEntries = listOf(fieldsOf<SessionEntry>(entryFields))

/** A user without meetings may have no list. Anything else in its place says nothing about them. */
export const readSessionPage: Read<SessionListPage> = value => {
  if (!isRecord(value)) return undefined
  const content = readEntries(value.content ?? [])
  return content && { content, hasNext: truthy(value.hasNext) ?? false }
}

export const readSessionDetail = fieldsOf<SessionDetail>({
  ...entryFields,
  pinned: flag, // the list's word holds unless the record clearly says otherwise
  asr: fieldsOf({ processStatus: readProcessStatus, fullText: text }),
  translation: fieldsOf({ processStatus: readProcessStatus, fullText: text, fromLan: text, toLan: text }),
})

export const readRename = fieldsOf<Pick<SessionEntry, 'sessionName' | 'status'>>({
  sessionName: text,
  status: text,
})

export const readRecordings = listOf(
  fieldsOf<MeetingRecording>({ id: text, duration: number, format: text, sampleRate: number }),
)
