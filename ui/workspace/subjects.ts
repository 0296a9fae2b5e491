import type { WorkspaceRole, WorkspaceTask } from '#contract/meeting-workspace'
import type { ShownMessage } from './run-state'

/*
 * What the buttons beside a message mean. Whatever is asked, made or loaded later changes nothing about it.
 */

type Messages = readonly ShownMessage[]

/** What can be begun anew. */
const SUBJECTS = new Set<WorkspaceRole>(['user', 'task_understanding', 'report_outline', 'ppt_outline'])
const OUTLINES = new Set<WorkspaceRole>(['report_outline', 'ppt_outline'])
const RESULTS = new Set<WorkspaceRole>(['report_result', 'ppt_result'])

/** The question, plan or outline that a message is about. Outlines are about their plan, and plans about a question. */
export function subjectOf(messages: Messages, message: ShownMessage): ShownMessage | undefined {
  const { role, parentMessageId, taskId } = message
  const above = messages.slice(0, messages.indexOf(message))
  const isItsOutline = (other: ShownMessage) =>
    OUTLINES.has(other.role) && other.taskId === taskId && other.parentMessageId === parentMessageId
  const outline = taskId && (role === 'error' || RESULTS.has(role)) ? above.findLast(isItsOutline) : undefined
  const parent = outline ?? above.findLast(({ id }) => id === parentMessageId)
  // The service doesn't always name a question, and has other ids for those that were asked in this window.
  if (!parent) return above.findLast(({ role }) => role === 'user')
  return SUBJECTS.has(parent.role) ? parent : subjectOf(messages, parent)
}

/** The question from which a message has come. */
export function questionBehind(messages: Messages, message: ShownMessage): ShownMessage | undefined {
  if (message.role === 'user') return message
  const subject = subjectOf(messages, message)
  return subject && questionBehind(messages, subject)
}

/**
 * The question that "Regenerate" asks again at its last answer, or at a notice below that. Only the last question can be
 * asked again, and none that has led to documents: they would be ordered anew.
 */
export function questionToRegenerate(messages: Messages, messageId: string): ShownMessage | undefined {
  const last = messages.findLastIndex(({ role }) => role === 'user')
  const question = messages[last]
  const below = messages.slice(last + 1)
  if (!question || !below.some(({ id }) => id === messageId)) return undefined
  const since = below.filter(message => questionBehind(messages, message) === question)
  const answers = since.filter(({ role }) => role === 'assistant')
  const [answer] = answers.slice(-1)
  if (!answer || since.findIndex(({ id }) => id === messageId) < since.indexOf(answer)) return undefined
  const makesDocument = (task: WorkspaceTask) =>
    expectsOutline(task) && !answers.some(({ taskId }) => taskId === task.id)
  const isForDocuments = ({ role, tasks = [] }: ShownMessage) =>
    OUTLINES.has(role) || RESULTS.has(role) || (role === 'task_understanding' && tasks.some(makesDocument))
  return since.some(isForDocuments) ? undefined : question
}

/** Whether a task may begin with an outline, as documents do. A task without a type may be a document, too. */
export const expectsOutline = ({ type }: WorkspaceTask): boolean => !type || /report|ppt|outline/i.test(type)
