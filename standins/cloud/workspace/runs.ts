import { randomUUID } from 'node:crypto'
import { EventEmitter } from 'node:events'
import type { ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import type { LanguageCode } from '#contract/app-settings'
import type {
  RunEventType,
  RunOperation,
  RunReply,
  RunStatus,
  TaskSnapshot,
  MessageChange,
  WorkspaceMessage,
  WorkspaceRunEvent,
  WorkspaceTask,
} from '#contract/meeting-workspace'
import { MEETING_SERVICE, Refusal, signedIn, type Call, type Capability } from '../capability'
import type { Fault } from '../control'
import { textsIn } from '../languages/texts'
import { nextOutcome, workOn } from '../meetings-jobs'
import { keepMessage, newMessage, type Conversation } from './conversations'
import { languageFor } from './sources'

/** Work that goes on while the user waits, and whose steps are reported. */
export interface Run {
  id: string
  conversation: Conversation
  operation: RunOperation
  /** The question, plan or outline that the run works on. */
  about: WorkspaceMessage
  /** The language of the question behind the run. */
  language: LanguageCode
  status: RunStatus
  /** Something went wrong, and the conversation says so. */
  hasFailed: boolean
  createdAt: number
  completedAt?: number
  events: WorkspaceRunEvent[]
  /** The tasks that the run has worked on, each with its latest progress message. */
  tasks: Map<WorkspaceTask, WorkspaceMessage>
  /** Aborted when the user stops the run. */
  stop: AbortController
  ended: Promise<void>
  moved: EventEmitter
}

/** Thrown when the work can't be done. The message is for the user. */
export class Trouble extends Error {
  constructor(
    message: string,
    readonly place: Pick<WorkspaceMessage, 'errorKind' | 'parentMessageId' | 'taskId'> = {},
  ) {
    super(message)
  }
}

export function startRun(
  call: Call,
  conversation: Conversation,
  operation: RunOperation,
  about: WorkspaceMessage,
  work: (run: Run) => Promise<void>,
): Run {
  const run: Run = {
    id: randomUUID(),
    conversation,
    operation,
    about,
    language: languageFor(call, { conversation, about }),
    status: 'running',
    hasFailed: false,
    createdAt: Date.now(),
    events: [],
    tasks: new Map(),
    stop: new AbortController(),
    ended: Promise.resolve(),
    moved: new EventEmitter().setMaxListeners(0),
  }
  call.state.workspace.runs.set(run.id, run)
  // What is begun anew is no longer stopped.
  conversation.messages = conversation.messages.filter(
    ({ role, parentMessageId }) => role !== 'system' || parentMessageId !== about.id,
  )
  run.ended = work(run)
    .catch((error: unknown) => {
      if (!run.stop.signal.aborted) tellTrouble(run, error)
    })
    .then(() => end(run))
  return run
}

/**
 * The run's id, and that of the run that has written the outline, if one is confirmed; with the fault `withoutRun`, the
 * messages of the finished run instead.
 */
export async function runReply({ fault }: Call, run: Run): Promise<RunReply> {
  if (!fault.withoutRun) return { runId: run.id, taskRunId: run.about.taskRunId }
  await run.ended
  const { messages } = run.conversation
  return { messages: messages.slice(messages.indexOf(run.about) + 1) }
}

function tell(run: Run, eventType: RunEventType, message?: MessageChange): void {
  const { id: runId, operation, about, events } = run
  events.push({
    eventId: `${runId}:${events.length + 1}`,
    runId,
    eventType,
    operation,
    parentMessageId: about.id,
    createdAt: Date.now(),
    ...(message && { taskId: message.taskId, message }),
  })
  run.moved.emit('event')
}

/** Reports how far a task is, as a message below `parent`: the plan, or the task's outline. */
export function progress(
  run: Run,
  parent: WorkspaceMessage,
  task: WorkspaceTask,
  label: string,
  percent: number,
): void {
  Object.assign(task, { status: percent > 0 ? 'running' : 'queued', progress: percent, progressLabel: label })
  const message = newMessage({
    role: 'task_progress',
    content: label,
    parentMessageId: parent.id,
    taskId: task.id,
    tasks: [{ ...task }],
  })
  run.tasks.set(task, message)
  tell(run, 'run.progress', message)
}

/** Goes through a task's steps. They take as long as making a summary, and tests can make them fail in the same way. */
export async function work(
  { state }: Call,
  run: Run,
  parent: WorkspaceMessage,
  task: WorkspaceTask,
  steps: string[],
): Promise<void> {
  for (const [index, step] of steps.entries())
    for (const share of [0.25, 0.75]) {
      progress(run, parent, task, step, Math.round(((index + share) / steps.length) * 100))
      await workOn(state.meetings, 1 / steps.length / 2, run.stop.signal)
    }
  if (nextOutcome(state.meetings) === 'FAILED')
    throw new Trouble(textsIn(run.language).assistant.noModel, {
      parentMessageId: parent.id,
      taskId: task.id,
    })
}

/** Adds a whole message at once. */
export const add = (run: Run, message: WorkspaceMessage): void =>
  tell(run, 'message.upsert', keepMessage(run.conversation, message))

/** Changes a message, and tells only what has changed. */
export function change(run: Run, message: WorkspaceMessage, fields: Partial<WorkspaceMessage>): void {
  const { id } = keepMessage(run.conversation, { ...message, ...fields })
  tell(run, 'message.upsert', { id, ...fields })
}

const DELTA_MS = 20
const DELTA = /.{1,12}/gsu

/** Adds an answer bit by bit, so that the user can read along, and then its sources. */
export async function write(run: Run, message: WorkspaceMessage): Promise<void> {
  const growing = { ...message, citations: undefined }
  const kept = { ...growing, content: '' }
  run.conversation.growing = message.id
  try {
    for (const content of message.content.match(DELTA) ?? []) {
      await delay(DELTA_MS, undefined, { signal: run.stop.signal })
      if (!kept.content) keepMessage(run.conversation, kept)
      kept.content += content
      tell(run, 'assistant.delta', { ...growing, content })
    }
    change(run, message, { citations: message.citations })
  } finally {
    run.conversation.growing = undefined
  }
}

function end(run: Run): void {
  const { conversation, language, hasFailed, stop, tasks } = run
  const status = stop.signal.aborted ? 'cancelled' : hasFailed ? 'failed' : 'completed'
  for (const task of tasks.keys())
    if (task.status === 'queued' || task.status === 'running') task.status = status
  if (status === 'cancelled') {
    // The conversation tells why there is no answer.
    const content = textsIn(language).assistant.stopped
    const place = { id: `cancelled-${run.id}`, parentMessageId: run.about.id }
    keepMessage(conversation, newMessage({ ...place, role: 'system', content }))
  }
  run.status = status
  run.completedAt = Date.now()
  tell(run, `run.${status}`)
}

export function tellTrouble(run: Run, error: unknown): void {
  run.hasFailed = true
  if (!(error instanceof Trouble)) console.error(`Run for "${run.about.content}":`, error)
  add(run, troubleMessage(run.language, error instanceof Trouble ? error : undefined))
}

/** What a conversation says about trouble; without any, that the service failed. */
export function troubleMessage(
  language: LanguageCode,
  { message, place } = new Trouble(textsIn(language).assistant.serviceFailed),
): WorkspaceMessage {
  const { errorKind = 'generate_fail' } = place
  const actions = ACTIONS[errorKind] ?? ['重试']
  return newMessage({ role: 'error', content: message, ...place, errorKind, actions })
}

/** What the user may do about an error, by its kind. */
const ACTIONS: Record<string, string[]> = {
  empty: ['扩大时间范围', '查看相近内容'],
  scope_too_large: ['继续分析', '缩小范围'],
}

function runOf(call: Call): Run {
  const run = call.state.workspace.runs.get(call.path.id ?? '')
  if (run?.conversation.owner !== signedIn(call).email) throw new Refusal(1001, 'No such run')
  return run
}

/** The message of an event that may have only a part of it. Progress isn't kept in the conversation. */
const wholeMessage = ({ conversation }: Run, { message }: WorkspaceRunEvent): MessageChange | undefined =>
  conversation.messages.find(({ id }) => id === message?.id) ?? message

/** Where the run stands. Each message comes once, as a whole: its deltas aren't repeated. */
function snapshot(run: Run, { status = run.status }: Fault): TaskSnapshot {
  const latest = new Map<string, WorkspaceRunEvent>()
  for (const event of run.events) {
    if (event.eventType === 'run.progress') continue
    const key = event.message?.id ?? event.eventId
    latest.delete(key)
    latest.set(key, event)
  }
  return {
    runId: run.id,
    conversationId: run.conversation.id,
    status: status as RunStatus,
    operation: run.operation,
    parentMessageId: run.about.id,
    lastEventId: run.events.at(-1)?.eventId,
    createdAt: run.createdAt,
    completedAt: run.completedAt,
    tasks: [...run.tasks.keys()],
    recentEvents: [...latest.values()].map(event =>
      event.message ? { ...event, eventType: 'message.upsert', message: wholeMessage(run, event) } : event,
    ),
    latestProgress: [...run.tasks.values()],
  }
}

/** An event as it is sent. Older services send only the messages, and nothing when the run ends. */
function frame(run: Run, event: WorkspaceRunEvent, { bareMessages }: Fault): string {
  if (!bareMessages) return `event: task\ndata: ${JSON.stringify({ data: event })}\n\n`
  if (!event.message || event.eventType === 'assistant.delta') return ''
  return `data: ${JSON.stringify({ data: wholeMessage(run, event) })}\n\n`
}

const KEEP_ALIVE_MS = 15_000

/** Sends the run's events since the one that the reader names, and then each new event until the run ends. */
function follow(run: Run, { query, fault }: Call, response: ServerResponse): void {
  const last = query.get('afterEventId')
  let next = run.events.findIndex(({ eventId }) => eventId === last) + 1
  let left = fault.cutAfterBytes ?? Infinity
  response.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8' })
  const write = (text: string) => {
    const bytes = Buffer.from(text)
    response.write(bytes.subarray(0, Math.max(0, left)))
    left -= bytes.length
  }
  const send = () => {
    for (const event of run.events.slice(next)) {
      write(frame(run, event, fault))
      next += 1
    }
    if (left <= 0) response.write('', () => response.destroy())
    else if (run.completedAt) response.end()
  }
  const keepAlive = setInterval(() => response.write(': still here\n\n'), KEEP_ALIVE_MS)
  run.moved.on('event', send)
  response.once('close', () => {
    run.moved.off('event', send)
    clearInterval(keepAlive)
  })
  write(': the events follow\n\n') // so that the reader is connected before the first event
  send()
}

export const workspaceRuns: Capability = {
  meetingService: {
    'GET meeting-workspace/tasks/:id': call => snapshot(runOf(call), call.fault),
    'POST meeting-workspace/tasks/:id/cancel'(call) {
      runOf(call).stop.abort()
      return null
    },
  },
  content: {
    [`GET ${MEETING_SERVICE}/meeting-workspace/tasks/:id/stream`]: (call, response) =>
      follow(runOf(call), call, response),
  },
}
