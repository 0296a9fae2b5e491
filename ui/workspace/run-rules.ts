import type { RunOperation, RunStatus } from '#contract/meeting-workspace'

/**
 * The assistant's present work: none, a request that may start a run, or a run. `nextWork` decides what an event
 * changes, without requests or clocks; `task-run.ts` passes it the events and carries out its decisions.
 */

/** How often a run's stream may break before the user is asked. */
const MAX_DROPS = 3
const RECONNECT_STEP_MS = 300
/** After so long without an event we ask how far the run is: its connection may have died without a sign. */
const SILENCE_MS = 30_000
/** If a run that the user wanted to stop hasn't ended after this time, we ask how far it is. */
const STOP_MS = 3000

interface Job {
  operation: RunOperation
  /** The message that the job answers. Null for a question, until its run has begun, and while it isn't loaded. */
  anchorId: string | null
}

export interface Idle {
  is: 'idle'
  /** The job that has failed, which a retry repeats. */
  failed?: Job
}

/** A question or a confirmation is on its way. */
interface Sending {
  is: 'sending'
  job: Job
}

export interface Following {
  is: 'following'
  runId: string
  /** What the run is for. Of one from before the window was reloaded, the service has to tell it first. */
  job?: Job
  /**
   * "found": the run is from before the window was reloaded. "asking": the service is asked how far the run is.
   * "open": the run's events arrive. "pausing": until the next attempt. "interrupted": only the user connects again.
   */
  link: 'found' | 'asking' | 'open' | 'pausing' | 'interrupted'
  drops: number
  /** "lost": nothing has arrived since the stream broke. "unanswered": nor does the service say how far the run is. */
  contact: 'good' | 'lost' | 'unanswered'
  /** What has become of the user's wish to stop the run, if there is one. */
  stop?: 'asked' | 'taken' | 'refused'
  /** When to ask how far the run is, if nothing happens before (ms, on the same clock as `now`). */
  due?: number
}

export type Work = Idle | Sending | Following

export type WorkEvent =
  | { is: 'sent'; job: Job }
  /** The request was answered without a run. */
  | { is: 'answered' }
  | { is: 'failed' }
  | { is: 'begun'; runId: string; job: Job }
  | { is: 'snapshot'; status: RunStatus; operation?: RunOperation; anchorId?: string }
  /** "gone": the service doesn't know the run. "refused": it doesn't say. "unanswered": it can't be asked now. */
  | { is: 'snapshotMissed'; why: 'gone' | 'refused' | 'unanswered' }
  /** The stream is open, or has brought something. */
  | { is: 'arrived' }
  | { is: 'ended'; status: 'completed' | 'failed' | 'cancelled' }
  /** The stream has ended, but not the run. */
  | { is: 'dropped' }
  | { is: 'stopAsked' | 'stopTaken' | 'stopRefused' }
  | { is: 'resumeAsked' }
  /** The conversation was loaded anew, without what the run's stream has brought. */
  | { is: 'reopened' }
  | { is: 'offline' }
  /** The page doesn't follow the work any more, as when another conversation is opened. */
  | { is: 'left' }
  /** The time of `due` may have come. */
  | { is: 'time' }

export type Effect =
  /** First ends any connection to the run, as "connect" and "disconnect" do. */
  | 'askSnapshot'
  | 'connect'
  | 'disconnect'
  | 'cancel'
  /** Load the conversation again, which is now complete in the cloud. */
  | 'reload'

export interface Step {
  work: Work
  effects: Effect[]
}

export const idle: Idle = { is: 'idle' }

/** A run from before the window was reloaded. */
export const foundRun = (runId: string): Following => ({
  is: 'following',
  runId,
  link: 'found',
  drops: 0,
  contact: 'good',
})

const stay = (work: Work, ...effects: Effect[]): Step => ({ work, effects })

export function nextWork(work: Work, event: WorkEvent, now: number): Step {
  switch (event.is) {
    case 'sent':
      return stay({ is: 'sending', job: event.job })
    case 'answered':
      return stay(idle)
    case 'failed':
      return stay(work.is === 'idle' ? work : { is: 'idle', failed: work.job })
    case 'begun':
      return ask({ ...foundRun(event.runId), job: event.job })
    case 'left':
      return work.is === 'following' ? stay(idle, 'disconnect') : stay(idle)
    default:
      if (work.is === 'following') return whileFollowing(work, event, now)
      // If a stopped request still starts a run, `job.ts` cancels that run.
      return stay(work.is === 'sending' && event.is === 'stopAsked' ? idle : work)
  }
}

const ask = (work: Following): Step => stay({ ...work, link: 'asking', due: undefined }, 'askSnapshot')
const connect = (work: Following, now: number): Step =>
  stay({ ...work, link: 'open', due: now + SILENCE_MS }, 'connect')
const interrupt = (work: Following): Step =>
  stay({ ...work, link: 'interrupted', due: undefined }, 'disconnect')

function drop(work: Following, now: number): Step {
  const dropped: Following = { ...work, drops: work.drops + 1 }
  if (dropped.drops >= MAX_DROPS) return interrupt(dropped)
  const due = now + dropped.drops * RECONNECT_STEP_MS
  return stay({ ...dropped, link: 'pausing', due }, 'disconnect')
}

function whileFollowing(work: Following, event: WorkEvent, now: number): Step {
  const { link, due = Infinity } = work
  switch (event.is) {
    case 'snapshot': {
      const { status, operation = work.job?.operation ?? 'ask', anchorId = null } = event
      // A run that this window has begun keeps its anchor: the service has other ids for the questions asked here.
      const known = work.job?.anchorId ? work : { ...work, job: { operation, anchorId } }
      if (status === 'completed' || status === 'failed' || status === 'cancelled') return end(known, status)
      return status === 'interrupted' ? interrupt(known) : connect(known, now)
    }
    case 'snapshotMissed': {
      if (event.why === 'unanswered') {
        const unanswered: Following = { ...work, contact: 'unanswered' }
        // The run's events may come all the same. If the next stream brings nothing either, the connection has died.
        return !work.job || work.contact === 'unanswered' ? drop(unanswered, now) : connect(unanswered, now)
      }
      // A run that was begun here may not be known everywhere in the cloud, and is followed all the same. The user has
      // to be able to stop it: the stream of a run that is over may stay open and silent for ever.
      const isGone = event.why === 'gone' && work.contact !== 'good'
      const isUnwanted = work.stop === 'taken' || work.stop === 'refused'
      return !work.job || isGone || isUnwanted ? end(work, 'completed') : connect(work, now)
    }
    case 'arrived':
      return stay({ ...work, contact: 'good', due: now + SILENCE_MS })
    case 'ended':
      return end(work, event.status)
    case 'dropped':
      return drop({ ...work, contact: 'lost' }, now)
    case 'stopAsked':
      return isStopping(work) ? stay(work) : stay({ ...work, stop: 'asked' }, 'cancel')
    case 'stopTaken':
    case 'stopRefused': {
      const told: Following = { ...work, stop: event.is === 'stopTaken' ? 'taken' : 'refused' }
      return link === 'interrupted' ? ask(told) : stay({ ...told, due: Math.min(due, now + STOP_MS) })
    }
    case 'resumeAsked':
      return link === 'interrupted' ? ask({ ...work, drops: 0, contact: 'good' }) : stay(work)
    case 'reopened':
      return ask(foundRun(work.runId))
    case 'offline':
      return link === 'open' ? ask({ ...work, contact: 'lost' }) : stay(work)
    case 'time':
      return due > now ? stay(work) : ask(work)
    default:
      return stay(work)
  }
}

const end = (work: Following, status: RunStatus): Step =>
  stay(status === 'failed' ? { is: 'idle', failed: work.job } : idle, 'disconnect', 'reload')

const isStopping = ({ stop }: Following): boolean => stop === 'asked' || stop === 'taken'

/** Whether the work goes on by itself. A "found" run waits for its conversation, an "interrupted" one for the user. */
export const isUnderWay = (work: Work): boolean =>
  work.is === 'sending' || (work.is === 'following' && work.link !== 'found' && work.link !== 'interrupted')

/** What the page shows of the work. */
export function viewOf(work: Work) {
  const job = work.is === 'idle' ? work.failed : work.job
  const run = work.is === 'following' ? work : undefined
  return {
    composerSubmitting: work.is === 'sending',
    asking: isUnderWay(work),
    pendingGenerationId: job?.anchorId ?? null,
    activeTaskRunId: run?.runId ?? null,
    activeRunOperation: job?.operation ?? null,
    streamStatus: streamStatusOf(run),
    stopRequested: run !== undefined && isStopping(run),
  }
}

function streamStatusOf(run?: Following) {
  if (!run || run.link === 'found') return 'idle'
  if (run.link === 'interrupted') return 'interrupted'
  if (run.contact !== 'good') return 'reconnecting'
  return run.link === 'open' ? 'connected' : 'connecting'
}
