import type { WorkspaceTask } from '#contract/meeting-workspace'

const STAGES: [words: RegExp, key: string][] = [
  [/^(queued|pending)$/, 'progress.queued'],
  [/^running$/, 'status.running'],
  [/meeting|context|read/, 'progress.reading'],
  [/outline/, 'generatingOutline'],
  [/writ|draft|generate/, 'progress.writing'],
  [/publish|upload|file/, 'progress.publishing'],
  [/complete|done/, 'status.completed'],
]

/** The service names its stages in English, more or less. A label in other words is shown as it came. */
export function progressStage(label = ''): string | { key: string } {
  const words = label.trim().toLowerCase()
  const known = words ? STAGES.find(([stage]) => stage.test(words))?.[1] : 'progress.processing'
  return known ? { key: `meetingWorkspace.conversation.${known}` } : label
}

const isUnfinished = ({ status }: WorkspaceTask): boolean =>
  status === 'pending' || status === 'queued' || status === 'running'

/**
 * The tasks that the service reports as running and the first unfinished one of those on which the assistant is at work.
 * The others wait for their turn: the service needn't note that a task was stopped.
 */
export const runningTasks = (
  tasks: readonly WorkspaceTask[],
  isAtWork: (task: WorkspaceTask) => boolean,
): WorkspaceTask[] => {
  const next = tasks.find(task => isUnfinished(task) && isAtWork(task))
  return tasks.filter(task => task.status === 'running' || task === next)
}

/** Which parts of a task there are already. */
export interface TaskParts {
  running: boolean
  error: boolean
  outline: boolean
  /** A result or an answer. */
  result: boolean
  /** The task's document is being made out of the outline. */
  generating: boolean
}

export type TaskLabel = 'failed' | 'cancelled' | 'completed' | 'confirm' | 'running' | 'waiting'

/** The word at the right of a task's title. */
export function taskLabel({ status }: WorkspaceTask, parts: TaskParts): TaskLabel {
  if (parts.error || status === 'failed') return 'failed'
  if (status === 'cancelled') return 'cancelled'
  if (parts.result || status === 'completed') return 'completed'
  if (parts.generating) return 'running'
  if (parts.outline) return 'confirm'
  if (status === 'waiting_user_input') return 'confirm'
  return parts.running ? 'running' : 'waiting'
}
