import { findMessage } from './messages'
import { confirmPptOutline, confirmReportOutline, confirmTasks } from './outlines'
import { askAgain, lastQuestion } from './questions'
import { hasReferences } from './references'
import type { ShownMessage } from './run-state'
import { tellWork } from './task-run'
import { awaitsTemplate, selectBusy, workspace } from './workspace-state'

/** Repeats the work behind an error or a result; without a message, the work that is under way or has failed. */
export async function retryActiveTask(messageId?: string): Promise<void> {
  const state = workspace.getState()
  // Other work that is under way isn't given up for a retry.
  if (messageId === undefined ? state.composerSubmitting : selectBusy(state)) return
  const subject = messageId === undefined ? lastSubject() : subjectOf(findMessage(messageId))
  if (!subject) return
  tellWork({ is: 'left' })
  if (subject.role === 'task_understanding') await confirmTasks(subject.id)
  else if (subject.role === 'report_outline') confirmReportOutline(subject.id, subject.outline ?? [])
  else if (subject.role === 'ppt_outline') confirmPptOutline(subject.id, subject.outline ?? [])
  else await askAgain(subject)
}

export function reviseQuestion(messageId: string): void {
  const subject = subjectOf(findMessage(messageId))
  const question = subject?.role === 'user' ? subject : lastQuestion()
  const { draft, temporaryReference: picked } = workspace.getState()
  workspace.setState({
    referencePanel: 'meetings',
    draft: draft || question?.content || '',
    temporaryReference: hasReferences(picked) ? picked : (question?.temporaryReference ?? picked),
  })
}

const lastSubject = () => findMessage(workspace.getState().pendingGenerationId) ?? lastQuestion()

/** Whether the work behind an error can be repeated now. */
export function canRetry(errorId: string): boolean {
  const state = workspace.getState()
  const subject = subjectOf(findMessage(errorId))
  return !selectBusy(state) && !(subject && awaitsTemplate(state, subject))
}

/** The question, plan or outline behind an error or a result. */
function subjectOf(message?: ShownMessage): ShownMessage | undefined {
  if (message?.role === 'report_result') return outlineOf(message, 'report_outline')
  if (message?.role === 'ppt_result') return outlineOf(message, 'ppt_outline')
  if (message?.role !== 'error') return undefined
  const parent = findMessage(message.parentMessageId)
  if (parent?.role !== 'task_understanding') return parent ?? lastSubject()
  return outlineOf(message, 'report_outline') ?? outlineOf(message, 'ppt_outline') ?? lastSubject()
}

const outlineOf = ({ parentMessageId, taskId }: ShownMessage, role: ShownMessage['role']) =>
  workspace
    .getState()
    .messages.find(
      outline =>
        outline.role === role &&
        (outline.id === parentMessageId ||
          (taskId !== undefined && outline.taskId === taskId && outline.parentMessageId === parentMessageId)),
    )
