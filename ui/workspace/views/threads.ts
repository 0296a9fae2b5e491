import type { WorkspaceRole, WorkspaceTask } from '#contract/meeting-workspace'
import { PARENTS } from '../message-ids'
import type { ShownMessage } from '../run-state'

/** A message with those that stand within it: below a plan its tasks' answers and outlines, below an outline its result. */
export interface Thread {
  message: ShownMessage
  children: readonly Thread[]
}

const CHILDREN = new Set<WorkspaceRole>([
  'assistant',
  'report_outline',
  'ppt_outline',
  'report_result',
  'ppt_result',
  'task_progress',
  'error',
])
/** Errors that concern the whole question, and so don't stand within a plan. */
const TOP_LEVEL_ERRORS = new Set(['scope_too_large', 'permission'])

/** A message and its children that haven't changed give the same thread, so that its card isn't drawn again. */
const threads = new WeakMap<ShownMessage, Thread>()

function threadOf(message: ShownMessage, children: readonly Thread[]): Thread {
  const known = threads.get(message)
  const isSame =
    known?.children.length === children.length &&
    known.children.every((child, index) => child === children[index])
  if (known && isSame) return known
  const thread = { message, children }
  threads.set(message, thread)
  return thread
}

/** The conversation as it is shown, in order. */
export function threadsOf(messages: readonly ShownMessage[]): Thread[] {
  const byId = new Map(messages.map(message => [message.id, message]))
  const nested = new Map<string, ShownMessage[]>()
  const top: ShownMessage[] = []
  for (const message of messages) {
    const parent = parentOf(message, byId)
    if (!parent) top.push(message)
    else nested.set(parent.id, [...(nested.get(parent.id) ?? []), message])
  }
  const build = (message: ShownMessage): Thread =>
    threadOf(message, (nested.get(message.id) ?? []).map(build))
  const plans = messages.filter(({ role }) => role === 'task_understanding')
  return top
    .filter(message => message.role !== 'reasoning' && !(isIntent(message) && isAnswered(message, plans)))
    .map(build)
}

function parentOf(message: ShownMessage, byId: Map<string, ShownMessage>): ShownMessage | undefined {
  const { role, errorKind = '', taskId } = message
  if (!CHILDREN.has(role) || (role === 'error' && TOP_LEVEL_ERRORS.has(errorKind))) return undefined
  const parent = byId.get(message.parentMessageId ?? message.anchorMessageId ?? '')
  if (!parent || parent === message || !PARENTS.has(parent.role)) return undefined
  const belongs =
    parent.role !== 'task_understanding' || taskId || role === 'error' || role === 'task_progress'
  return belongs ? parent : undefined
}

/** Whether a message only says that the service is trying to understand the question. It often comes late. */
function isIntent({ role, content, tasks }: ShownMessage): boolean {
  const [task] = tasks ?? []
  const words = [content, task?.progressLabel, task?.title, task?.type].join(' ')
  return role === 'task_progress' && /intent|理解任务|理解意图/i.test(words)
}

const INTENT_LAG_MS = 2000

const isAnswered = ({ parentMessageId, createdAt }: ShownMessage, plans: readonly ShownMessage[]) =>
  plans.some(
    plan =>
      (parentMessageId !== undefined &&
        (plan.id === parentMessageId || plan.parentMessageId === parentMessageId)) ||
      plan.createdAt >= createdAt - INTENT_LAG_MS,
  )

/** The lowest message of a thread: in a plan, the newest one of the last task that has any. */
export function lowestOf({ message, children }: Thread): ShownMessage {
  const ofTask = ({ id }: WorkspaceTask) => children.findLast(child => child.message.taskId === id)
  const last = message.tasks?.map(ofTask).findLast(child => child) ?? children.at(-1)
  return last ? lowestOf(last) : message
}

/** A plan's newest message of these roles for a task. A single message that names no task serves every task. */
export function childFor(
  { children }: Thread,
  task: WorkspaceTask,
  ...roles: WorkspaceRole[]
): Thread | undefined {
  const fitting = children.filter(({ message }) => roles.includes(message.role) && !isIntent(message))
  const [only] = fitting
  return (
    fitting.findLast(({ message }) => message.taskId === task.id) ??
    (fitting.length === 1 && !only?.message.taskId ? only : undefined)
  )
}

export const childOf = ({ children }: Thread, ...roles: WorkspaceRole[]): Thread | undefined =>
  children.findLast(({ message }) => roles.includes(message.role))

/** Whether an error still counts: it doesn't once a later attempt has brought one of `others`. */
export const isStanding = ({ children }: Thread, error: Thread, ...others: (Thread | undefined)[]): boolean =>
  others.every(other => !other || children.indexOf(other) < children.indexOf(error))
