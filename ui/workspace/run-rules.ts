import type { RunOperation, RunStatus } from '#contract/meeting-workspace'

/**
 * What the assistant is at: nothing, a request that may start a run, or a run. `nextWork` decides; it knows neither
 * requests nor clocks. `task-run.ts` tells it what happens and carries out what it answers.
 */

/** How often a run's stream may break before the user is asked. */
const MAX_DROPS = 3
const RECONNECT_STEP_MS = 300
/** A connection can die without a sign. A run may well be silent for longer: then it goes on. */
const SILENCE_MS = 30_000
/** How soon a run that was told to stop must have ended before we look. */
const STOP_MS = 3000

interface Job {
  operation: RunOperation
  /** The message that it answers; null for a question, until its run has begun. */
  anchorId: string | null
}

export interface Idle {
  is: 'idle'
  /** What a retry repeats. */
  failed?: Job
}

/** A question or a confirmation is on its way. */
interface Sending extends Job {
  is: 'sending'
}

export interface Following extends Job {
  is: 'following'
  runId: string
  /**
   * "found": left by this window before it was loaded anew. "asking": the service is asked how far the run is.
   * "open": its events arrive. "pausing": before the next attempt. "interrupted": the user decides.
   */
  link: 'found' | 'asking' | 'open' | 'pausing' | 'interrupted'
  drops: number
  /** "silent": nothing has arrived for long. "lost": nothing since the stream broke. */
  contact: 'good' | 'silent' | 'lost'
  stopping: boolean
  /** When something happens by itself (ms, on the same clock as `now`). */
  due?: number
}

export type Work = Idle | Sending | Following

export type WorkEvent =
  | ({ is: 'sent' } & Job)
  /** Answered without a run. */
  | { is: 'answered' }
  | { is: 'failed' }
  | ({ is: 'begun'; runId: string } & Job)
  | { is: 'snapshot'; status: RunStatus; operation?: RunOperation; anchorId?: string }
  /** `gone`: the service doesn't know the run. */
  | { is: 'snapshotMissed'; gone: boolean }
  /** The stream is open, or has brought something. */
  | { is: 'arrived' }
  | { is: 'ended'; status: 'completed' | 'failed' | 'cancelled' }
  /** The stream is over, but not the run. */
  | { is: 'dropped' }
  | { is: 'stopAsked' | 'stopTaken' | 'stopRefused' }
  | { is: 'resumeAsked' }
  /** The conversation was loaded anew, without what the run's stream has brought. */
  | { is: 'reopened' }
  | { is: 'offline' }
  /** Nobody wants to know about it any more. */
  | { is: 'left' }
  /** What is due may have come. */
  | { is: 'time' }

export type Effect =
  /** Ends any connection to the run first, as the two below. */
  | 'askSnapshot'
  | 'connect'
  | 'disconnect'
  | 'cancel'
  /** The conversation is complete in the cloud. */
  | 'reload'

export interface Step {
  work: Work
  effects: Effect[]
}

export const idle: Idle = { is: 'idle' }

const follow = (runId: string, job: Job, link: 'found' | 'asking'): Following => ({
  is: 'following',
  runId,
  ...job,
  link,
  drops: 0,
  contact: 'good',
  stopping: false,
})
/** What it is for tells its first snapshot. */
export const foundRun = (runId: string): Following =>
  follow(runId, { operation: 'ask', anchorId: null }, 'found')

const stay = (work: Work, ...effects: Effect[]): Step => ({ work, effects })

export function nextWork(work: Work, event: WorkEvent, now: number): Step {
  switch (event.is) {
    case 'sent':
      return stay({ is: 'sending', operation: event.operation, anchorId: event.anchorId })
    case 'answered':
      return stay(idle)
    case 'failed':
      return stay(work.is === 'idle' ? work : failedAt(work))
    case 'begun': {
      const { runId, operation, anchorId } = event
      return stay(follow(runId, { operation, anchorId }, 'asking'), 'askSnapshot')
    }
    case 'left':
      return work.is === 'following' ? stay(idle, 'disconnect') : stay(idle)
    default:
      if (work.is === 'following') return whileFollowing(work, event, now)
      // Who has sent the request cancels what comes of it.
      return stay(work.is === 'sending' && event.is === 'stopAsked' ? idle : work)
  }
}

const failedAt = ({ operation, anchorId }: Job): Idle => ({ is: 'idle', failed: { operation, anchorId } })

const ask = (work: Following): Step => stay({ ...work, link: 'asking', due: undefined }, 'askSnapshot')
const connect = (work: Following, now: number): Step =>
  stay({ ...work, link: 'open', due: now + SILENCE_MS }, 'connect')
const interrupt = (work: Following): Step =>
  stay({ ...work, link: 'interrupted', due: undefined }, 'disconnect')

function drop(work: Following, now: number): Step {
  const dropped: Following = { ...work, drops: work.drops + 1, contact: 'lost' }
  if (dropped.drops === MAX_DROPS) return interrupt(dropped)
  const due = now + dropped.drops * RECONNECT_STEP_MS
  return stay({ ...dropped, link: 'pausing', due }, 'disconnect')
}

function whileFollowing(work: Following, event: WorkEvent, now: number): Step {
  const { link, due = Infinity } = work
  switch (event.is) {
    case 'snapshot': {
      const { status, operation = work.operation, anchorId = null } = event
      // A run that this window has begun knows better: the service has other names for its questions.
      const known = work.anchorId === null ? { ...work, operation, anchorId } : work
      if (status === 'completed' || status === 'failed' || status === 'cancelled') return end(known, status)
      return status === 'interrupted' ? interrupt(known) : connect(known, now)
    }
    case 'snapshotMissed':
      // A run that has only just begun may not be known everywhere.
      if (work.contact === 'good' && work.anchorId !== null) return connect(work, now)
      return event.gone ? end(work, 'completed') : drop(work, now)
    case 'arrived':
      return stay({ ...work, contact: 'good', due: now + SILENCE_MS })
    case 'ended':
      return end(work, event.status)
    case 'dropped':
      return drop(work, now)
    case 'stopAsked':
      return work.stopping ? stay(work) : stay({ ...work, stopping: true }, 'cancel')
    case 'stopTaken':
      return link === 'interrupted' ? ask(work) : stay({ ...work, due: Math.min(due, now + STOP_MS) })
    case 'stopRefused':
      return stay({ ...work, stopping: false })
    case 'resumeAsked':
      return link === 'interrupted' ? ask({ ...work, drops: 0, contact: 'good' }) : stay(work)
    case 'reopened':
      return ask(foundRun(work.runId))
    case 'offline':
      return link === 'open' ? ask({ ...work, contact: 'lost' }) : stay(work)
    case 'time':
      if (due > now) return stay(work)
      return ask(link === 'open' && work.contact === 'good' ? { ...work, contact: 'silent' } : work)
    default:
      return stay(work)
  }
}

const end = (work: Following, status: RunStatus): Step =>
  stay(status === 'failed' ? failedAt(work) : idle, 'disconnect', 'reload')

/** It needs nobody to go on. */
export const isUnderWay = (work: Work): boolean =>
  work.is === 'sending' || (work.is === 'following' && work.link !== 'found' && work.link !== 'interrupted')

/** What the page shows of it. */
export function viewOf(work: Work) {
  const job = work.is === 'idle' ? work.failed : work
  const run = work.is === 'following' ? work : undefined
  return {
    composerSubmitting: work.is === 'sending',
    asking: isUnderWay(work),
    pendingGenerationId: job?.anchorId ?? null,
    activeTaskRunId: run?.runId ?? null,
    activeRunOperation: job?.operation ?? null,
    streamStatus: streamStatusOf(run),
    stopRequested: run?.stopping ?? false,
  }
}

function streamStatusOf(run?: Following) {
  if (!run || run.link === 'found') return 'idle'
  if (run.link === 'interrupted') return 'interrupted'
  if (run.contact === 'lost') return 'reconnecting'
  return run.link === 'open' ? 'connected' : 'connecting'
}
