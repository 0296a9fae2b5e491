import { findMessage } from './messages'
import { confirmPptOutline, confirmReportOutline, confirmTasks } from './outlines'
import { askAgain } from './questions'
import { hasReferences } from './references'
import type { ShownMessage } from './run-state'
import { questionBehind, questionToRegenerate, subjectOf } from './subjects'
import { tellWork } from './task-run'
import { awaitsTemplate, questionWaits, selectBusy, workspace } from './workspace-state'

/** Repeats the work behind an error or a result; without a message, the work that is under way or has failed. */
export async function retryActiveTask(messageId?: string): Promise<void> {
  const subject = toRetry(messageId)
  if (!subject) return
  tellWork({ is: 'left' })
  if (subject.role === 'task_understanding') await confirmTasks(subject.id)
  else if (subject.role === 'report_outline') confirmReportOutline(subject.id, subject.outline ?? [])
  else if (subject.role === 'ppt_outline') confirmPptOutline(subject.id, subject.outline ?? [])
  else await askAgain(subject)
}

/** Whether that work can be repeated now. */
export const canRetry = (messageId?: string): boolean => toRetry(messageId) !== undefined

function toRetry(messageId?: string): ShownMessage | undefined {
  const state = workspace.getState()
  const message = findMessage(messageId)
  const subject = messageId === undefined ? workAtHand() : message && subjectOf(state.messages, message)
  // Other work that is under way isn't given up for a retry.
  const isBusy = messageId === undefined ? state.composerSubmitting : selectBusy(state)
  if (!subject || isBusy) return undefined
  const waits = subject.role === 'user' ? questionWaits(state) : awaitsTemplate(state, subject)
  return waits ? undefined : subject
}

/** What a run from before a reload is for is known only once the service has told it. */
function workAtHand(): ShownMessage | undefined {
  const { pendingGenerationId, activeTaskRunId, messages } = workspace.getState()
  const question = activeTaskRunId === null ? messages.findLast(({ role }) => role === 'user') : undefined
  return findMessage(pendingGenerationId) ?? question
}

/** Asks the question again to which a message belongs, in the place of its answer. */
export async function regenerate(messageId: string): Promise<void> {
  const question = questionToRegenerate(workspace.getState().messages, messageId)
  if (question) await askAgain(question)
}

export function reviseQuestion(messageId: string): void {
  const { draft, temporaryReference: picked, messages } = workspace.getState()
  const error = findMessage(messageId)
  const question = error && questionBehind(messages, error)
  workspace.setState({
    referencePanel: 'meetings',
    draft: draft || question?.content || '',
    temporaryReference: hasReferences(picked) ? picked : (question?.temporaryReference ?? picked),
  })
}
