import type { MessageChange, RunOperation, RunReply } from '#contract/meeting-workspace'
import { sessionSignal } from '../base/cloud/session-token'
import {
  addNotice,
  changeMessages,
  changeNotice,
  findMessage,
  noticeText,
  placeOfError,
  setRunState,
} from './messages'
import { EMPTY_RUN_STATE, withReceived, type ShownMessage } from './run-state'
import { cancelRun, followRun, stopNoticeId, tellWork } from './task-run'
import { shownConversation, shownHistory } from './wanted'
import { workspace } from './workspace-state'

interface Job {
  operation: RunOperation
  /** The message that the job answers: a question, a plan or an outline. */
  anchor: ShownMessage
  progress: 'analysing' | 'runningTasks' | 'writingReport' | 'makingSlides'
  /** `stopped`: whatever the cloud hasn't been asked for by then is no longer wanted. */
  request: (stopped: AbortSignal) => Promise<RunReply>
  /** Called when the cloud has taken the request, even if the user has stopped it meanwhile. */
  onTaken?: () => void
  onStopped?: () => void
  onFailed: (error: unknown) => void
}

/** Stops the request that is on its way. */
let stopRequest = (): void => undefined

/** Sends a request that may start a run, and follows that run. Callers make sure that nothing else is under way. */
export async function startJob({ operation, anchor, progress, ...job }: Job): Promise<void> {
  const wanted = shownConversation.current()
  const session = sessionSignal()
  const notice = stopNoticeId(anchor.id)
  const stop = new AbortController()
  const stopped = stop.signal
  stopRequest = () => {
    stop.abort()
    addNotice(notice, 'stopWaiting', anchor.id)
    job.onStopped?.()
  }
  shownHistory.renew()
  const messages = workspace.getState().messages.filter(message => !isOutdated(anchor, message))
  // A task that an earlier run has completed would otherwise stay so.
  setRunState({ ...EMPTY_RUN_STATE, messages })
  tellWork({ is: 'sent', job: { operation, anchorId: operation === 'ask' ? null : anchor.id } })
  try {
    // With `runId`, the older name may stand for another run: that of the outline.
    const { taskRunId, runId = taskRunId, messages } = await job.request(stopped)
    if (wanted.aborted && stopped.aborted && runId) await cancelRun(runId, session)
    if (wanted.aborted) return
    if (!runId && !messages) throw new Error('The reply names no run and says nothing')
    job.onTaken?.()
    if (stopped.aborted) {
      const isOver = !runId || (await cancelRun(runId, session))
      if (wanted.aborted) return
      changeNotice(notice, isOver ? 'stopped' : 'stopFailed')
      // The run goes on and is followed, unless the user has asked for something else meanwhile.
      if (isOver || workspace.getState().work.is !== 'idle') return
    }
    const place = placeOfError(anchor)
    // The reply may also repeat earlier errors, which are about something else.
    const isNewError = ({ id, role, parentMessageId }: MessageChange) =>
      role === 'error' && !parentMessageId && !findMessage(id)
    const answers = (messages ?? [])
      .filter(({ role }) => role !== 'user')
      .map(answer => (isNewError(answer) ? { ...place, ...answer } : answer))
    changeMessages(list => withReceived(list, answers))
    if (runId) followRun(runId, operation, anchor, noticeText(progress))
    else tellWork({ is: answers.some(({ role }) => role === 'error') ? 'failed' : 'answered' })
  } catch (error) {
    if (wanted.aborted) return
    if (stopped.aborted) return changeNotice(notice, 'stopped')
    tellWork({ is: 'failed' })
    job.onFailed(error)
  }
}

/** Whether a message tells how an earlier attempt failed or was stopped. A new attempt removes it. */
const isOutdated = (anchor: ShownMessage, { role, parentMessageId, taskId }: ShownMessage): boolean =>
  (role === 'error' || role === 'system') &&
  (parentMessageId === anchor.id ||
    (taskId !== undefined && taskId === anchor.taskId && parentMessageId === anchor.parentMessageId))

/** Stops a request that is on its way. A run that the request still starts is cancelled as soon as its id is known. */
export function stopSending(): void {
  stopRequest()
  tellWork({ is: 'stopAsked' })
}
