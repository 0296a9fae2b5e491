import { randomUUID } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { SAMPLE_ACCOUNT } from './accounts'
import { Refusal, signedIn, text, type Call, type Capability } from './capability'
import { secondsOf, type Notes, type SampleMeeting, type SpokenLine } from './sample-meetings/sample-meeting'
import { intelContent, transcriptText, translationText } from './meetings-texts'
import { sampleMeetings } from './sample-meetings/samples'

export type JobStatus = 'NOT_STARTED' | 'UPLOADING' | 'PROCESSING' | 'POLLING' | 'COMPLETED' | 'FAILED'

/** A summary or a mind map in one language. */
export interface IntelPart {
  status: 'NOT_STARTED' | 'GENERATING' | 'COMPLETED' | 'FAILED'
  content: string
  errorMessage: string
}

/** Opus packets of 20 ms, or 16-bit samples; both 16 kHz and one channel. */
export interface RecordedSound {
  format: 'opus' | 'pcm'
  frames: Uint8Array[]
}

export interface Meeting {
  id: string
  /** E-mail address of the account that it belongs to. */
  owner: string
  name: string
  createdAt: string
  language: string
  pinnedAt: string | null
  isRecording: boolean
  seconds: number
  /** Between the end of its recording and its first transcription. An order for that is taken once it's stored. */
  newRecording: 'storing' | 'stored' | null
  /** The sound that the kit sent. Sample meetings have none: their lines are spoken when somebody listens. */
  sound?: RecordedSound
  /** What was said, even if the meeting hasn't been transcribed yet. */
  lines: SpokenLine[]
  /** `redone` counts how often a finished result was replaced. */
  transcript: { status: JobStatus; language: string; redone: number }
  translation: { status: JobStatus; from: string; to: string; redone: number }
  /** By language, the latest last. */
  intel: Map<string, { summary: IntelPart; mindMap: IntelPart }>
  intelRedone: { summary: number; mindMap: number }
}

export interface MeetingState {
  /** By session id. */
  all: Map<string, Meeting>
  /** Emits a meeting's id as an event whenever one of the meeting's jobs has moved on. */
  progress: EventEmitter
  /** How long a transcription, a translation or a summary takes. */
  jobMs: number
  /** How many of the next jobs end in a failure. */
  failingJobs: number
  /** Jobs go on only when this promise is fulfilled. */
  jobsHeld: Promise<void>
}

export function freshMeetings(): MeetingState {
  const all = sampleMeetings.map(fromSample)
  return {
    all: new Map(all.map(meeting => [meeting.id, meeting])),
    progress: new EventEmitter().setMaxListeners(0),
    jobMs: 2000,
    failingJobs: 0,
    jobsHeld: Promise.resolve(),
  }
}

export function newMeeting(known: Partial<Meeting> & Pick<Meeting, 'owner' | 'name'>): Meeting {
  return {
    id: randomUUID(),
    createdAt: localMinute(new Date()),
    language: 'en',
    pinnedAt: null,
    isRecording: false,
    seconds: 0,
    newRecording: null,
    lines: [],
    transcript: { status: 'NOT_STARTED', language: '', redone: 0 },
    translation: { status: 'NOT_STARTED', from: '', to: '', redone: 0 },
    intel: new Map(),
    intelRedone: { summary: 0, mindMap: 0 },
    ...known,
  }
}

/** "2025-04-08 10:00" */
const localMinute = (date: Date) =>
  new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16).replace('T', ' ')

function fromSample(sample: SampleMeeting): Meeting {
  const { name, createdAt, language, lines, ready } = sample
  const seconds = secondsOf(lines, language)
  const meeting = newMeeting({
    owner: SAMPLE_ACCOUNT.email,
    name,
    createdAt,
    language,
    seconds,
    lines,
  })
  if (sample.pinned) meeting.pinnedAt = createdAt
  if (ready.transcript) meeting.transcript = { status: 'COMPLETED', language, redone: 0 }
  if (ready.translation)
    meeting.translation = { status: 'COMPLETED', from: language, to: ready.translation, redone: 0 }
  if (ready.notes) {
    const part = (kind: keyof Notes): IntelPart => ({
      status: 'COMPLETED',
      content: intelContent(meeting, kind, ready.notes ?? language),
      errorMessage: '',
    })
    meeting.intel.set(ready.notes, { summary: part('summary'), mindMap: part('mindMap') })
  }
  return meeting
}

/** For tests: the first meeting whose name has these words. */
export function meetingNamed({ all }: MeetingState, words: string): Meeting {
  const found = [...all.values()].find(({ name }) => name.includes(words))
  if (!found) throw new Error(`There is no meeting "${words}"`)
  return found
}

/** The meeting that the path names. Another account's meeting counts as missing. */
export function meetingOf(call: Call): Meeting {
  const { email } = signedIn(call)
  const meeting = call.state.meetings.all.get(call.path.id ?? '')
  if (meeting?.owner !== email) throw new Refusal(3001, 'Session not found')
  return meeting
}

function sessionStatus({ isRecording, newRecording, transcript }: Meeting): string {
  if (isRecording) return 'RECORDING'
  if (newRecording) return 'RECORDING_FILE_PROCESSING'
  return ['UPLOADING', 'PROCESSING', 'POLLING'].includes(transcript.status) ? 'ASR_PROCESSING' : 'COMPLETED'
}

function listEntry(meeting: Meeting) {
  return {
    sessionId: meeting.id,
    sessionName: meeting.name,
    description: '会议描述',
    createdAt: meeting.createdAt,
    recordingDuration: Math.round(meeting.seconds),
    languageCode: meeting.transcript.language || meeting.language,
    status: sessionStatus(meeting),
    pinned: Number(meeting.pinnedAt !== null),
    pinTime: meeting.pinnedAt,
    fromLan: meeting.translation.from,
    toLan: meeting.translation.to,
    manualAsrTriggerCount: meeting.transcript.redone,
    manualTransTriggerCount: meeting.translation.redone,
    manualSummaryTriggerCount: meeting.intelRedone.summary,
    manualMindMapTriggerCount: meeting.intelRedone.mindMap,
  }
}

/** Pinned meetings first, then the newest. */
const inListOrder = (a: Meeting, b: Meeting) =>
  (b.pinnedAt ?? '').localeCompare(a.pinnedAt ?? '') || b.createdAt.localeCompare(a.createdAt)

function listMeetings(call: Call) {
  const { email } = signedIn(call)
  const page = Number(call.query.get('page') ?? 0)
  const pageSize = Number(call.query.get('pageSize') ?? 20)
  const own = [...call.state.meetings.all.values()].filter(({ owner }) => owner === email)
  own.reverse().sort(inListOrder) // so that the newest is first even among meetings of the same minute
  const end = (page + 1) * pageSize
  return {
    content: own.slice(page * pageSize, end).map(listEntry),
    hasNext: Number(end < own.length),
    totalElements: own.length,
  }
}

export const meetings: Capability = {
  meetingService: {
    'GET sessions/my': listMeetings,
    'GET sessions/:id'(call) {
      const meeting = meetingOf(call)
      return {
        ...listEntry(meeting),
        asr: { processStatus: meeting.transcript.status, fullText: transcriptText(meeting) },
        translation: {
          processStatus: meeting.translation.status,
          fullText: translationText(meeting),
          fromLan: meeting.translation.from,
          toLan: meeting.translation.to,
        },
      }
    },
    'PUT sessions/:id/metadata'(call) {
      const meeting = meetingOf(call)
      const name = text(call.params.sessionName).trim()
      if (!name) throw new Refusal(1001, 'sessionName is empty')
      meeting.name = name
      return { status: sessionStatus(meeting), sessionName: name }
    },
    'DELETE sessions/:id'(call) {
      call.state.meetings.all.delete(meetingOf(call).id)
      return null
    },
    'POST sessions/:id/pin'(call) {
      meetingOf(call).pinnedAt = new Date().toISOString()
      return null
    },
    'DELETE sessions/:id/pin'(call) {
      meetingOf(call).pinnedAt = null
      return null
    },
  },
}
