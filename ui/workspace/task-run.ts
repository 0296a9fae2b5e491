import type {
  RunOperation,
  RunStatus,
  TaskSnapshot,
  WorkspaceRole,
  WorkspaceRunEvent,
} from '#contract/meeting-workspace'
import { isCanceledOrHandledError, isNetworkFailureError } from '../base/cloud/http-api-error'
import { sessionSignal } from '../base/cloud/session-token'
import { pause } from '../base/pause'
import { renewableSignal } from '../base/renewable-signal'
import { reloadHistory } from './history'
import { parentIdIn } from './message-ids'
import { addNotice, changeNotice, dispatchRunAction, findMessage, setRunState } from './messages'
import { nextWork, viewOf, type Effect, type Following, type Work, type WorkEvent } from './run-rules'
import { reduceRunState, type ShownMessage } from './run-state'
import { shownHistory } from './wanted'
import { isMissingConversationError, meetingWorkspaceApi } from './workspace-service'
import { workspace } from './workspace-state'

/** About a frame: events that arrive within it are drawn together. A timer, since a hidden window has no frames. */
const BATCH_MS = 16

/** Renewed by each request for the run's snapshot and by each stream, since there is only one of them at a time. */
const link = renewableSignal()
let timer: ReturnType<typeof setTimeout> | undefined

/** Tells `run-rules.ts` what has happened to the assistant's work, and carries out what it decides. */
export function tellWork(event: WorkEvent): void {
  const { work: before } = workspace.getState()
  const { work, effects } = nextWork(before, event, performance.now())
  if (work !== before) workspace.setState({ work, ...viewOf(work) })
  clearTimeout(timer)
  if (work.is === 'following' && work.due !== undefined)
    timer = setTimeout(() => tellWork({ is: 'time' }), work.due - performance.now())
  for (const effect of effects) carryOut(effect, work)
}

function carryOut(effect: Effect, work: Work): void {
  if (effect === 'disconnect') link.renew()
  else if (effect === 'reload') void reloadHistory()
  else if (work.is === 'following') void { askSnapshot, connect, cancel }[effect](work)
}

/** Follows a run that answers the anchor: a question, a plan or an outline. Its tasks first show `progressLabel`. */
export function followRun(
  runId: string,
  operation: RunOperation,
  anchor: ShownMessage,
  progressLabel: string,
): void {
  const { id, role, tasks = [], taskId, content } = anchor
  const named = taskId ? [{ id: taskId, title: content }] : []
  dispatchRunAction({
    type: 'run.pending',
    runId,
    parentMessageId: role === 'task_understanding' ? id : (anchor.parentMessageId ?? id),
    tasks: (tasks.length > 0 ? tasks : named).map(task => ({
      ...task,
      status: 'pending',
      progress: 0,
      progressLabel,
    })),
    now: Date.now(),
  })
  shownHistory.renew()
  tellWork({ is: 'begun', runId, job: { operation, anchorId: id } })
}

async function askSnapshot({ runId, job }: Following): Promise<void> {
  const signal = link.renew()
  try {
    const snapshot = await meetingWorkspaceApi.getTaskSnapshot(runId, signal)
    if (signal.aborted) return
    const { currentConversationId } = workspace.getState()
    const { status, operation, conversationId = currentConversationId } = snapshot
    // A run from before a reload may belong to the conversation that was shown then.
    if (!job && conversationId !== currentConversationId) return tellWork({ is: 'left' })
    dispatchRunAction({ type: 'snapshot.received', snapshot })
    settleStop(runId, status)
    tellWork({ is: 'snapshot', status, operation, anchorId: anchorOf(snapshot)?.id })
  } catch (error) {
    if (!signal.aborted) tellWork({ is: 'snapshotMissed', why: whyMissed(error) })
  }
}

function whyMissed(error: unknown): 'gone' | 'refused' | 'unanswered' {
  // An expired login, of which the user has been told, says nothing about the run.
  if (isNetworkFailureError(error) || isCanceledOrHandledError(error)) return 'unanswered'
  return isMissingConversationError(error) ? 'gone' : 'refused'
}

const ANCHORS: Record<RunOperation, WorkspaceRole> = {
  ask: 'user',
  task_confirm: 'task_understanding',
  report_generate: 'report_outline',
  ppt_generate: 'ppt_outline',
}

/**
 * The message that a run answers, and that "Run again" repeats. The service needn't name it, or may name the plan in
 * which an outline stands, and its task. An outline that isn't loaded yet is not to be taken for another one.
 */
function anchorOf({ operation, parentMessageId, tasks }: TaskSnapshot): ShownMessage | undefined {
  const { messages } = workspace.getState()
  const parent = findMessage(parentIdIn(messages, parentMessageId))
  const wanted = operation ? ANCHORS[operation] : (parent?.role ?? 'user')
  if (parent?.role === wanted) return parent
  if (parentMessageId && !parent && wanted !== 'user') return undefined
  const isOfRun = ({ taskId }: ShownMessage) =>
    !taskId || tasks.length === 0 || tasks.some(({ id }) => id === taskId)
  const fitting = messages.filter(message => message.role === wanted && isOfRun(message))
  return fitting.findLast(message => parent && message.parentMessageId === parent.id) ?? fitting.at(-1)
}

async function connect({ runId, job }: Following): Promise<void> {
  const signal = link.renew()
  let events: WorkspaceRunEvent[] = []
  const receive = () => {
    const received = events
    events = []
    if (!signal.aborted && received.length > 0) receiveEvents(runId, received)
  }
  await meetingWorkspaceApi.subscribeTaskStream(
    { runId, operation: job?.operation ?? 'ask' },
    {
      afterEventId: workspace.getState().runState.runsById[runId]?.lastEventId,
      signal,
      onOpen() {
        if (!signal.aborted) tellWork({ is: 'arrived' })
      },
      onEvent(event) {
        if (events.push(event) === 1) setTimeout(receive, BATCH_MS)
      },
    },
  )
  receive()
  if (!signal.aborted) tellWork({ is: 'dropped' })
}

const END = { 'run.completed': 'completed', 'run.failed': 'failed', 'run.cancelled': 'cancelled' } as const

function receiveEvents(runId: string, events: WorkspaceRunEvent[]): void {
  setRunState(
    events.reduce(
      (state, event) => reduceRunState(state, { type: 'event.received', event }),
      workspace.getState().runState,
    ),
  )
  const status = events.map(({ eventType }) => END[eventType as keyof typeof END]).find(end => end)
  if (status) settleStop(runId, status)
  tellWork(status ? { is: 'ended', status } : { is: 'arrived' })
}

/** The notice about stopping a run or, before there is one, the request of the message that is to be answered. */
export const stopNoticeId = (runOrMessageId: string): string => `cancelling-${runOrMessageId}`

/** Updates the notice about stopping the run, which may also have ended before it could be stopped. */
function settleStop(runId: string, status: RunStatus): void {
  const messageId = stopNoticeId(runId)
  if (status === 'cancelled') changeNotice(messageId, 'runStopped')
  else if (status === 'completed' || status === 'failed')
    dispatchRunAction({ type: 'message.remove', messageId })
}

async function cancel({ runId, job }: Following): Promise<void> {
  const anchorId = job?.anchorId
  // Its request may have been stopped in vain before.
  if (anchorId) dispatchRunAction({ type: 'message.remove', messageId: stopNoticeId(anchorId) })
  addNotice(stopNoticeId(runId), 'stopping', anchorId ?? undefined)
  const taken = await cancelRun(runId, sessionSignal())
  const { work } = workspace.getState()
  if (work.is !== 'following' || work.runId !== runId) return
  if (!taken) changeNotice(stopNoticeId(runId), 'stopFailed')
  tellWork({ is: taken ? 'stopTaken' : 'stopRefused' })
}

const CANCEL_ATTEMPTS = 3
const CANCEL_PAUSE_MS = 500

/**
 * Answers whether the service has taken the request. Attempts end with the session, since another user may sign in, but
 * not when another conversation is shown.
 */
export async function cancelRun(runId: string, session: AbortSignal): Promise<boolean> {
  for (let attempt = 1; attempt <= CANCEL_ATTEMPTS && !session.aborted; attempt++) {
    try {
      await meetingWorkspaceApi.cancelTask(runId)
      return true
    } catch (error) {
      console.warn('[meeting-workspace] The run was not cancelled:', error)
      await pause(CANCEL_PAUSE_MS)
    }
  }
  return false
}
