import type { ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import { MEETING_SERVICE, refused, Refusal, text, type Call, type Capability } from './capability'
import { newGate } from './gate'
import { meetingOf, type IntelPart, type JobStatus, type Meeting, type MeetingState } from './meetings'
import { intelContent, transcriptText, translationText } from './meetings-texts'

export const isRunning = (status: string) =>
  ['UPLOADING', 'PROCESSING', 'POLLING', 'GENERATING'].includes(status)

/** Keeps all jobs where they are until the returned function is called. */
export function holdJobs(state: MeetingState): () => void {
  const { opened, open } = newGate()
  state.jobsHeld = opened
  return open
}

/** Waits as long as this share of a job takes; 1 is the whole job. */
export async function workOn(state: MeetingState, share: number, signal?: AbortSignal): Promise<void> {
  await delay(state.jobMs * share, undefined, { ref: false, signal })
  await state.jobsHeld
}

/** Takes a job through its stages and tells each stage to those who follow the meeting. */
async function run<Stage>(
  state: MeetingState,
  meeting: Meeting,
  stages: Stage[],
  enter: (stage: Stage) => void,
): Promise<void> {
  for (const [index, stage] of stages.entries()) {
    if (index > 0) await workOn(state, 1 / (stages.length - 1))
    enter(stage)
    state.progress.emit(meeting.id)
  }
}

export function nextOutcome(state: MeetingState): 'COMPLETED' | 'FAILED' {
  if (state.failingJobs === 0) return 'COMPLETED'
  state.failingJobs -= 1
  return 'FAILED'
}

/** Works on a transcription or a translation from its first stage to its end. */
function carryOut(state: MeetingState, meeting: Meeting, job: { status: JobStatus }): void {
  const stages: JobStatus[] = ['UPLOADING', 'PROCESSING', 'POLLING', nextOutcome(state)]
  void run(state, meeting, stages, stage => (job.status = stage))
}

/** How often a finished result was replaced, once this job has begun anew. */
const timesRedone = ({ status, redone }: Meeting['transcript' | 'translation']) =>
  redone + (status === 'COMPLETED' ? 1 : 0)

/** Transcribes the meeting, unless a transcription is already under way. */
export function transcribe(state: MeetingState, meeting: Meeting, language: string): void {
  if (isRunning(meeting.transcript.status)) return
  meeting.newRecording = null
  meeting.transcript = { status: 'UPLOADING', language, redone: timesRedone(meeting.transcript) }
  carryOut(state, meeting, meeting.transcript)
}

function translate(state: MeetingState, meeting: Meeting, from: string, to: string): void {
  if (isRunning(meeting.translation.status)) return
  meeting.translation = { status: 'UPLOADING', from, to, redone: timesRedone(meeting.translation) }
  carryOut(state, meeting, meeting.translation)
}

/** Shares of `jobMs`. */
const STORING_SHARE = 0.25
const AWAITING_ORDER_SHARE = 0.75

/** Stores a recording that has just ended, and transcribes it by itself unless an order comes first. */
export async function storeRecording(state: MeetingState, meeting: Meeting): Promise<void> {
  meeting.newRecording = 'storing'
  await delay(state.jobMs * STORING_SHARE, undefined, { ref: false })
  meeting.newRecording = 'stored'
  await workOn(state, AWAITING_ORDER_SHARE)
  if (meeting.newRecording) transcribe(state, meeting, meeting.language)
}

type IntelKind = 'summary' | 'mindMap'

const noIntel = (): IntelPart => ({ status: 'NOT_STARTED', content: '', errorMessage: '' })

/** The kinds that a request is for: both, unless it names one. */
function wantedKinds(call: Call): IntelKind[] {
  const target = call.query.get('target')
  return target === 'summary' ? ['summary'] : target === 'mindmap' ? ['mindMap'] : ['summary', 'mindMap']
}

const languageOf = (call: Call, meeting: Meeting) => call.query.get('languageCode') || meeting.language

/** Makes a summary, a mind map or both. An old text stays readable until the new one is ready. */
function generate(call: Call, { again }: { again: boolean }): null {
  const meeting = meetingOf(call)
  const language = languageOf(call, meeting)
  if (meeting.transcript.status !== 'COMPLETED') throw new Refusal(6003, 'ASR is not ready')
  const intel = meeting.intel.get(language) ?? { summary: noIntel(), mindMap: noIntel() }
  const kinds = wantedKinds(call).filter(kind => intel[kind].status !== 'GENERATING')
  const fresh = kinds.filter(kind => again || intel[kind].status !== 'COMPLETED')
  if (fresh.length === 0) throw new Refusal(6001, 'Summary already exists or is being generated')

  meeting.intel.delete(language)
  meeting.intel.set(language, intel) // the language that was used last comes last
  for (const kind of fresh) {
    if (again) meeting.intelRedone[kind] += 1
    writeIntel(call.state.meetings, meeting, language, kind)
  }
  return null
}

function writeIntel(state: MeetingState, meeting: Meeting, language: string, kind: IntelKind): void {
  const intel = meeting.intel.get(language)
  if (!intel) return
  const outcome = nextOutcome(state)
  void run(state, meeting, ['GENERATING', outcome] as const, status => {
    const content = status === 'COMPLETED' ? intelContent(meeting, kind, language) : intel[kind].content
    const errorMessage = status === 'FAILED' ? 'The language model gave no answer' : ''
    intel[kind] = { status, content, errorMessage }
  })
}

/** Begins anew what was under way when an earlier cloud ended. */
export function resumeJobs(state: MeetingState): void {
  for (const meeting of state.all.values()) {
    if (meeting.newRecording) void storeRecording(state, meeting)
    for (const job of [meeting.transcript, meeting.translation])
      if (isRunning(job.status)) carryOut(state, meeting, job)
    for (const [language, intel] of meeting.intel)
      for (const kind of ['summary', 'mindMap'] as const)
        if (isRunning(intel[kind].status)) writeIntel(state, meeting, language, kind)
  }
}

function intelRecord(meeting: Meeting, language: string) {
  const { summary, mindMap } = meeting.intel.get(language) ?? { summary: noIntel(), mindMap: noIntel() }
  const both = [summary.status, mindMap.status]
  return {
    id: 1,
    sessionId: meeting.id,
    status: both.find(status => status === 'GENERATING' || status === 'FAILED') ?? summary.status,
    summaryStatus: summary.status,
    mindMapStatus: mindMap.status,
    summaryContent: summary.content,
    mindMapContent: mindMap.content,
    errorMessage: summary.errorMessage || mindMap.errorMessage,
    languageCode: language,
    startTime: meeting.createdAt,
    completeTime: both.includes('GENERATING') ? '' : meeting.createdAt,
    llmProvider: 'standin',
    modelName: 'standin-1',
    tokensUsed: meeting.lines.length * 20,
  }
}

function contentOf(call: Call, kind: IntelKind): string {
  const meeting = meetingOf(call)
  const content = meeting.intel.get(languageOf(call, meeting))?.[kind].content
  if (!content) throw new Refusal(6002, 'Meeting summary not found')
  return content
}

const KEEP_ALIVE_MS = 15_000

/** Sends what `current` returns, now and after each stage of the meeting's jobs, until `isLast` is true. */
function follow(
  call: Call,
  response: ServerResponse,
  current: () => { data: unknown; isLast: boolean },
): void {
  const { id } = meetingOf(call)
  const { progress } = call.state.meetings
  response.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8' })
  const keepAlive = setInterval(() => response.write(': still here\n\n'), KEEP_ALIVE_MS)
  const send = () => {
    let message: unknown
    let isLast = true
    try {
      const { data, ...now } = current()
      message = { code: 0, data }
      isLast = now.isLast
    } catch (error) {
      message = { ...refused(error), sessionId: id }
    }
    response.write(`event: status\ndata: ${JSON.stringify(message)}\n\n`)
    if (isLast) response.end()
  }
  progress.on(id, send)
  response.once('close', () => {
    progress.off(id, send)
    clearInterval(keepAlive)
  })
  send()
}

/** The service promises no state of a job that nobody has ordered. */
function stateOf({ status }: { status: JobStatus }) {
  if (status === 'NOT_STARTED') throw new Refusal(1002, 'No such job')
  return { status }
}

export const meetingJobs: Capability = {
  meetingService: {
    'GET sessions/:id/asr-status': call => stateOf(meetingOf(call).transcript),
    'GET sessions/:id/asr-text': call => transcriptText(meetingOf(call)),
    'POST sessions/:id/asr'(call) {
      const meeting = meetingOf(call)
      if (meeting.isRecording) throw new Refusal(7104, 'Session has not ended')
      if (meeting.newRecording === 'storing') throw new Refusal(4003, 'Recording upload incomplete')
      if (meeting.seconds === 0) throw new Refusal(7103, 'No recording available')
      transcribe(call.state.meetings, meeting, text(call.params.languageCode) || meeting.language)
      return { status: meeting.transcript.status }
    },
    'POST sessions/:id/retry-asr'(call) {
      const meeting = meetingOf(call)
      transcribe(call.state.meetings, meeting, meeting.transcript.language || meeting.language)
      return { status: meeting.transcript.status }
    },
    'POST sessions/:id/translation'(call) {
      const meeting = meetingOf(call)
      if (meeting.transcript.status !== 'COMPLETED') throw new Refusal(7105, 'ASR is not ready')
      if (meeting.lines.length === 0) throw new Refusal(7106, 'ASR text is empty')
      const [from, to] = [text(call.params.fromLan), text(call.params.toLan)]
      if (!from || !to) throw new Refusal(1001, 'fromLan and toLan are needed')
      translate(call.state.meetings, meeting, from, to)
      return { status: meeting.translation.status }
    },
    'GET sessions/:id/translation-status': call => stateOf(meetingOf(call).translation),
    'GET sessions/:id/translation-text': call => translationText(meetingOf(call)),

    'GET meeting-summary/:id'(call) {
      const meeting = meetingOf(call)
      return intelRecord(meeting, languageOf(call, meeting))
    },
    'GET meeting-summary/:id/content': call => ({ summaryContent: contentOf(call, 'summary') }),
    'GET meeting-summary/:id/mindmap': call => ({ mindMapContent: contentOf(call, 'mindMap') }),
    'POST meeting-summary/:id/generate': call => generate(call, { again: false }),
    'POST meeting-summary/:id/regenerate': call => generate(call, { again: true }),
  },
  content: {
    [`GET ${MEETING_SERVICE}/sessions/:id/asr-status/stream`](call, response) {
      const meeting = meetingOf(call)
      follow(call, response, () => {
        const { status } = meeting.transcript
        return {
          data: { sessionId: meeting.id, status },
          isLast: status === 'COMPLETED' || status === 'FAILED',
        }
      })
    },
    [`GET ${MEETING_SERVICE}/meeting-summary/:id/stream`](call, response) {
      const meeting = meetingOf(call)
      const language = languageOf(call, meeting)
      follow(call, response, () => {
        if (meeting.transcript.status !== 'COMPLETED') throw new Refusal(6003, 'ASR is not ready')
        if (!meeting.intel.has(language)) throw new Refusal(6002, 'Meeting summary not found')
        const data = intelRecord(meeting, language)
        return { data, isLast: data.status !== 'GENERATING' }
      })
    },
  },
}
