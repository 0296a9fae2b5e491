import type {
  MessageChange,
  RunEventType,
  TaskSnapshot,
  TaskStatus,
  WorkspaceRunEvent,
  WorkspaceTask,
} from '#contract/meeting-workspace'
import { parentIdIn, withOwnIds, type IdentifiedMessage } from './message-ids'
import { addId, hasId, NO_IDS, type SeenIds } from './seen-ids'

export interface ShownMessage extends IdentifiedMessage {
  /** The answer is still growing. */
  streaming?: boolean
  /**
   * Only this window has the message. "unsent": a question that the cloud hasn't taken, or not yet, or the error about
   * it. "sent": a question that the cloud has taken, and calls by another id in its history.
   */
  local?: 'unsent' | 'sent'
}

interface WorkspaceRun {
  parentMessageId?: string
  taskId?: string
  /** The last event that has arrived. The next stream goes on behind it. */
  lastEventId?: string
}

/** The conversation, with what the events of its runs have brought. Unchanged parts stay the same objects. */
export interface RunState {
  /** In the order in which they are shown. */
  messages: readonly ShownMessage[]
  /** The newest state of each task; a plan's own list is older. */
  tasksById: Readonly<Record<string, WorkspaceTask>>
  runsById: Readonly<Record<string, WorkspaceRun>>
  seenEventIds: SeenIds
}

export const EMPTY_RUN_STATE: RunState = {
  messages: [],
  tasksById: {},
  runsById: {},
  seenEventIds: NO_IDS,
}

export type RunAction =
  /** Replaces the messages. What is known of runs and tasks stays. */
  | { type: 'messages.hydrate'; messages: readonly ShownMessage[] }
  | { type: 'message.remove'; messageId: string }
  | { type: 'message.update'; messageId: string; patch: Partial<ShownMessage> }
  /** A run has begun: its tasks show progress before anything is known of them. */
  | { type: 'run.pending'; runId: string; parentMessageId?: string; tasks: WorkspaceTask[]; now: number }
  | { type: 'snapshot.received'; snapshot: TaskSnapshot }
  | { type: 'event.received'; event: WorkspaceRunEvent }

export function reduceRunState(state: RunState, action: RunAction): RunState {
  switch (action.type) {
    case 'messages.hydrate':
      return { ...state, messages: action.messages }
    case 'message.remove':
      return { ...state, messages: state.messages.filter(({ id }) => id !== action.messageId) }
    case 'message.update': {
      const { messageId, patch } = action
      const change = (message: ShownMessage) =>
        message.id === messageId ? { ...message, ...patch } : message
      return { ...state, messages: state.messages.map(change) }
    }
    case 'run.pending': {
      const { runId, parentMessageId, tasks, now } = action
      const progress = { id: '', role: 'task_progress', content: '', createdAt: now } as const
      return withProgress(withRun(state, runId, { parentMessageId }), runId, {
        ...progress,
        parentMessageId,
        tasks,
      })
    }
    case 'snapshot.received':
      return withSnapshot(state, action.snapshot)
    case 'event.received':
      return withEvent(state, action.event)
  }
}

/** Searches from the end, since the newest messages change most. */
const find = (messages: readonly ShownMessage[], id: string | undefined) =>
  messages.findLast(message => message.id === id)

const progressMessageId = (runId: string, taskId: string) => `progress-${runId}-${taskId}`

/** The fields that have a value, so that the others don't overwrite what is known already. */
export const known = <T extends object>(fields: T): T =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as T

const withRun = (state: RunState, runId: string, fields: WorkspaceRun): RunState => ({
  ...state,
  runsById: { ...state.runsById, [runId]: { ...state.runsById[runId], ...known(fields) } },
})

/** What a message is as long as the service says nothing else. */
const blankMessage = () => ({ role: 'assistant', content: '', createdAt: Date.now() }) as const

/** Lays the change over the message with its id, or adds a message. */
function upsertMessage(
  messages: readonly ShownMessage[],
  change: Partial<ShownMessage> & MessageChange,
): readonly ShownMessage[] {
  const at = messages.findLastIndex(({ id }) => id === change.id)
  const stored = messages[at]
  return stored
    ? messages.with(at, { ...stored, ...change })
    : [...messages, { ...blankMessage(), ...change }]
}

/** Lays the service's messages, from its history or a reply, over those that are known. */
export const withReceived = (
  messages: readonly ShownMessage[],
  received: readonly MessageChange[],
): readonly ShownMessage[] =>
  received.reduce((list, change) => upsertMessage(list, withOwnIds(list, change)), messages)

function withTasks(state: RunState, tasks: WorkspaceTask[] = [], links: Partial<WorkspaceTask>): RunState {
  if (tasks.length === 0) return state
  const tasksById = { ...state.tasksById }
  for (const task of tasks) {
    const stored = tasksById[task.id]
    const stays = stored?.status === 'completed' && task.status !== 'failed' && task.status !== 'cancelled'
    tasksById[task.id] = { ...stored, ...task, ...known(links), ...(stays && { status: 'completed' }) }
  }
  return { ...state, tasksById }
}

/** Gives a task the status that follows from the message it has led to. */
function withTaskStatus(state: RunState, runId: string, message: ShownMessage, status: TaskStatus): RunState {
  const { taskId, parentMessageId, content: title, id: messageId } = message
  const stored = taskId ? state.tasksById[taskId] : undefined
  // A growing answer sets the same status again with each of its parts.
  if (!taskId || stored?.status === status) return state
  const progress = status === 'completed' ? { progress: 100 } : {}
  const task = { runId, parentMessageId, messageId, title, ...stored, id: taskId, status, ...progress }
  return { ...state, tasksById: { ...state.tasksById, [taskId]: task } }
}

/** Each task has its own progress message. */
function withProgress(state: RunState, runId: string, message: MessageChange): RunState {
  const { taskId, content, id: messageId } = message
  const parentMessageId = parentIdIn(state.messages, message.parentMessageId)
  const title = state.tasksById[taskId ?? '']?.title ?? content
  const named: WorkspaceTask[] = taskId ? [{ id: taskId, title, status: 'running' }] : []
  const tasks = message.tasks?.length ? message.tasks : named
  const messages = tasks.reduce(
    (list, task) =>
      upsertMessage(list, {
        ...message,
        ...known({ parentMessageId }),
        role: 'task_progress',
        id: progressMessageId(runId, task.id),
        taskId: task.id,
        tasks: [task],
      }),
    state.messages,
  )
  return withTasks({ ...state, messages }, tasks, { runId, parentMessageId, messageId })
}

/** Removes the progress messages of one of the run's tasks, or of all. */
function withoutProgress(state: RunState, runId: string, taskId = ''): RunState {
  const progress = progressMessageId(runId, taskId)
  const isOver = ({ id }: ShownMessage) => (taskId ? id === progress : id.startsWith(progress))
  if (!state.messages.some(isOver)) return state
  return { ...state, messages: state.messages.filter(message => !isOver(message)) }
}

function withEvent(state: RunState, event: WorkspaceRunEvent): RunState {
  const { eventId, runId, eventType, message } = event
  if (hasId(state.seenEventIds, eventId)) return state
  const { parentMessageId: parentId, taskId } = { ...state.runsById[runId], ...known(event) }
  const parentMessageId = parentIdIn(state.messages, parentId)
  const seenEventIds = addId(state.seenEventIds, eventId)
  const seen = withRun({ ...state, seenEventIds }, runId, { parentMessageId, taskId, lastEventId: eventId })
  const next = message
    ? withMessage(seen, runId, eventType, message, known({ parentMessageId, taskId }))
    : seen
  if (eventType === 'run.completed') return afterRun(next, runId, 'completed')
  if (eventType === 'run.cancelled') return afterRun(next, runId, 'cancelled')
  return eventType === 'run.failed' ? withoutProgress(next, runId) : next
}

/** `place`: where the message stands if neither it nor what is known of it says so. */
function withMessage(
  state: RunState,
  runId: string,
  eventType: RunEventType,
  received: MessageChange,
  place: Pick<ShownMessage, 'parentMessageId' | 'taskId'>,
): RunState {
  const isDelta = eventType === 'assistant.delta'
  const change = withOwnIds(state.messages, isDelta ? { ...received, role: 'assistant' } : received)
  const stored = find(state.messages, change.id)
  // Progress messages are shown under ids of their own; only their tasks know the ids that the service gave them.
  const task = Object.values(state.tasksById).find(
    ({ messageId, runId: of }) => messageId === received.id && of === runId,
  )
  const usual = task || eventType === 'run.progress' ? 'task_progress' : 'assistant'
  const role = change.role ?? stored?.role ?? usual
  if (role === 'task_progress') {
    const { id: taskId, parentMessageId } = { ...task }
    return withProgress(state, runId, { taskId, ...place, ...known({ parentMessageId }), ...received })
  }
  const message: ShownMessage = { ...blankMessage(), ...place, ...stored, ...change, role }
  if (role === 'assistant') message.streaming = isDelta
  if (isDelta) message.content = (stored?.content ?? '') + (change.content ?? '')

  const { id: messageId, parentMessageId } = message
  const links = { runId, parentMessageId, messageId }
  const next = withTasks({ ...state, messages: upsertMessage(state.messages, message) }, change.tasks, links)
  if (role === 'report_outline' || role === 'ppt_outline')
    return withTaskStatus(next, runId, message, 'waiting_user_input')
  if (role !== 'assistant' && role !== 'report_result' && role !== 'ppt_result') return next
  const taskId = message.taskId ?? find(next.messages, parentMessageId)?.taskId
  if (!taskId) return next
  return withTaskStatus(withoutProgress(next, runId, taskId), runId, { ...message, taskId }, 'completed')
}

/** Tasks that are still open when the run ends get the run's own status. */
function afterRun(state: RunState, runId: string, status: 'completed' | 'cancelled'): RunState {
  const tasks = Object.values(state.tasksById)
    .filter(task => task.runId === runId && OPEN.includes(task.status))
    .map(task => ({ ...task, status, ...(status === 'completed' && { progress: 100 }) }))
  return withoutProgress(withTasks(state, tasks, {}), runId)
}
const OPEN: unknown[] = ['pending', 'queued', 'running'] satisfies TaskStatus[]

function withSnapshot(state: RunState, snapshot: TaskSnapshot): RunState {
  const { runId, status, tasks, recentEvents, latestProgress } = snapshot
  const parentMessageId = parentIdIn(state.messages, snapshot.parentMessageId)
  // Once events have arrived, only the stream adds the missing ones, since it brings them in their order.
  const { lastEventId } = { ...known({ lastEventId: snapshot.lastEventId }), ...state.runsById[runId] }
  const events = state.runsById[runId]?.lastEventId ? [] : recentEvents
  const begun = withTasks(withRun(state, runId, { parentMessageId }), tasks, { runId, parentMessageId })
  const next = withRun(events.reduce(withEvent, begun), runId, { lastEventId })
  if (status === 'completed' || status === 'cancelled') return afterRun(next, runId, status)
  if (status === 'failed') return withoutProgress(next, runId)
  return latestProgress.reduce(
    (before, message) => withProgress(before, runId, { ...known({ parentMessageId }), ...message }),
    next,
  )
}
