/*
 * Turns the untyped answers of the workspace service into the types of the contract. Readers for
 * single fields are combined into readers for records, and a value that can't be used becomes
 * undefined instead of an error. Most records are then laid over defaults, which works because an
 * unreadable field leaves no key behind that could overwrite one. Messages are the exception: they
 * are read as partial changes, which the history merges at once, while replies, events and
 * snapshots hand them on unmerged.
 */
import type {
  MessageChange,
  MessagePage,
  OutlineItem,
  PptTheme,
  PptThemePage,
  ResultMeta,
  RunEventType,
  RunReply,
  SessionScope,
  TaskSnapshot,
  TaskStatus,
  TemporaryReference,
  UploadedFile,
  WorkspaceArtifact,
  WorkspaceCitation,
  WorkspaceConversation,
  WorkspaceMessage,
  WorkspaceRole,
  WorkspaceRunEvent,
  WorkspaceTask,
  WorkspaceTemplate,
} from '#contract/meeting-workspace'
import {
  fieldsOf,
  flag,
  identified,
  isRecord,
  listOf,
  mark,
  number,
  oneOf,
  openFieldsOf,
  text,
  time,
  truthy,
  webAddress,
  type Read,
} from '../base/read-record'
import { withReceived } from './run-state'
import { DEFAULT_SESSION_SCOPE, EMPTY_TEMPORARY_REFERENCE } from './workspace-state'

/**
 * Zero is a valid count; a negative number is treated as if the field were missing.
 */
const count: Read<number> = value => {
  const read = number(value)
  return read !== undefined && read >= 0 ? read : undefined
}

const readScopeFields = fieldsOf<SessionScope>({
  label: text,
  projectName: text,
  dateFrom: text,
  dateTo: text,
  meetingType: text,
  meetingIds: listOf(text),
  meetingCount: count,
  durationHours: count,
  participantCount: count,
  restrictedCount: count,
})
/**
 * Undefined stays undefined, so a missing scope isn't mistaken for the default one. The copy is
 * shallow: without meetings of its own, the result shares the default's `meetingIds` list, which
 * therefore mustn't be changed in place.
 */
const readScope: Read<SessionScope> = value => {
  const scope = readScopeFields(value)
  return scope && { ...DEFAULT_SESSION_SCOPE, ...scope }
}

const readReferenceFields = fieldsOf<TemporaryReference>({
  mode: oneOf('none', 'meetings', 'files'),
  meetingIds: listOf(text),
  meetingNames: listOf(text),
  attachmentIds: listOf(text),
  fileNames: listOf(text),
})
/**
 * Fills up a partial reference: `{ mode: 'files' }` gets four empty lists, and an unknown mode
 * becomes "none" while the lists that were read stay. Those empty lists are shared with the
 * constant.
 */
const readReference: Read<TemporaryReference> = value => {
  const reference = readReferenceFields(value)
  return reference && { ...EMPTY_TEMPORARY_REFERENCE, ...reference }
}

/**
 * The type doesn't force this list to be complete. A role that is added to the contract but not
 * here is read as unknown, without a complaint from the compiler.
 */
const ROLES: WorkspaceRole[] = [
  'user',
  'assistant',
  'system',
  'error',
  'reasoning',
  'task_understanding',
  'task_progress',
  'report_outline',
  'ppt_outline',
  'report_result',
  'ppt_result',
]

const readTaskStatus: Read<TaskStatus> = value =>
  value === 'done'
    ? 'completed'
    : oneOf<TaskStatus>(
        'pending',
        'queued',
        'running',
        'waiting_user_input',
        'completed',
        'failed',
        'cancelled',
      )(value)

/**
 * Fields that aren't listed here are kept as they came, but a task without an id is dropped.
 * Nothing is filled in, so a task may come out with its id alone.
 */
const readTask = identified<WorkspaceTask>(
  openFieldsOf<WorkspaceTask>({
    id: text,
    title: text,
    status: readTaskStatus,
    type: text,
    progress: number,
    progressLabel: text,
    runId: text,
    parentMessageId: text,
    messageId: text,
  }),
  () => ({}),
)

/**
 * An item that doesn't say whether it is enabled counts as enabled; one with `enabled: 0` is
 * switched off.
 */
const readOutlineItem = identified<OutlineItem>(
  openFieldsOf<OutlineItem>({ id: text, title: text, enabled: truthy }),
  () => ({ title: '', enabled: true }),
)

const readCitation = fieldsOf<WorkspaceCitation>({
  id: text,
  // Citations are numbered from 1, so 0 is dropped like a negative number, while "3" is read as 3.
  index: value => count(value) || undefined,
  sourceType: oneOf('meeting', 'file', 'web'),
  meetingId: text,
  meetingTitle: text,
  meetingDate: text,
  speaker: text,
  time: text,
  fileName: text,
  page: mark,
  section: text,
  url: webAddress,
  title: text,
  publishedAt: text,
  text,
  context: text,
  // An unknown word counts as "low", so that the user is warned.
  transcriptQuality: value => oneOf('high', 'medium', 'low')(value) ?? (text(value) ? 'low' : undefined),
})

const readResultMeta = fieldsOf<ResultMeta>({
  title: text,
  period: text,
  meetingCount: count,
  wordCount: count,
  pageCount: count,
  sourceCount: count,
  progress: number,
  fileUrl: webAddress,
  fileName: text,
})

/** A role that isn't known is shown like an answer. */
const readRole: Read<WorkspaceRole> = value => ROLES.find(role => role === value)

/**
 * Has no defaults on purpose: a default would overwrite the known value whenever a change doesn't
 * mention the field.
 */
const readChangeFields = fieldsOf<WorkspaceMessage>({
  id: text,
  role: readRole,
  content: text,
  createdAt: time,
  parentMessageId: text,
  anchorMessageId: text,
  taskId: text,
  taskRunId: text,
  draftId: text,
  tasks: listOf(readTask),
  requiresConfirmation: flag, // only an exact `false` starts the tasks
  scopeSummary: text,
  citations: listOf(readCitation),
  resultMeta: readResultMeta,
  errorKind: text,
  actions: listOf(text),
  temporaryReference: readReference,
  outline: listOf(readOutlineItem),
  templateCode: text,
  templateName: text,
  templateVersion: mark,
  reportTitle: text,
  reportType: text,
  audience: text,
  targetPageCount: number,
  maxPageCount: number,
  outlineRevision: mark,
  outlineHash: mark,
  presentationType: text,
  recommendedTemplateCode: text,
})
/** Reads only the fields that are there, so that they can be laid over a message that is known already. */
export const readMessageChange: Read<MessageChange> = value => {
  // Both names for the question end up in `parentMessageId`. If a record has both, its own
  // `parentMessageId` wins, as `message` is spread later.
  const { anchorMessageId: parentMessageId, ...message } = readChangeFields(value) ?? {}
  // Progress is shown under ids of our own, and needs none of the service's.
  const { id = message.role === 'task_progress' ? crypto.randomUUID() : undefined } = message
  // Without an id a change can't be matched to a message, so it is dropped. Progress gets a new id
  // at each reading: the same record read twice gives two ids.
  return id === undefined ? undefined : { ...(parentMessageId && { parentMessageId }), ...message, id }
}
const readMessageChanges = listOf(readMessageChange)

/** The history may hold a message twice, the second time with its changed fields only. */
const readMessages: Read<WorkspaceMessage[]> = value => {
  const changes = readMessageChanges(value)
  // A missing list stays undefined, so that a conversation read without messages differs from one
  // whose list is empty.
  return changes && [...withReceived([], changes)]
}

export const readConversation = identified<WorkspaceConversation>(
  fieldsOf<WorkspaceConversation>({
    id: text,
    title: text,
    deviceSn: text,
    environment: text,
    scopeSnapshot: readScope,
    responseMode: text,
    updatedAt: time,
    messages: readMessages,
  }),
  () => ({}),
)
export const readConversations = listOf(readConversation)

export function readMessagePage(value: unknown): MessagePage {
  const page = fieldsOf<MessagePage>({ messages: readMessages, nextCursor: text, hasMore: truthy })(value)
  // Whatever could be read replaces these defaults; an answer that is no record at all gives an
  // empty last page.
  return { messages: [], nextCursor: null, hasMore: false, ...page }
}

export const readRunReply = (value: unknown): RunReply =>
  fieldsOf<RunReply>({ runId: text, taskRunId: text, messages: readMessageChanges })(value) ?? {}

/** The outline with this id as the service has changed it. The answer needn't repeat the id. */
export function readChangedOutline(id: string, value: unknown): MessageChange | undefined {
  // Looks at the first message only. The caller's id is put over the one in the answer before
  // reading, so the change is sure to meet the outline it was asked for.
  const [outline] = isRecord(value) && Array.isArray(value.messages) ? (value.messages as unknown[]) : []
  return isRecord(outline) ? readMessageChange({ ...outline, id }) : undefined
}

const readOperation = oneOf('ask', 'task_confirm', 'report_generate', 'ppt_generate')
/**
 * An event of an unknown type is treated as a message, so that its content isn't lost. Without any
 * type the result is undefined, and `readRunEvent` then discards the event.
 */
const readEventType: Read<RunEventType> = value =>
  oneOf<RunEventType>(
    'assistant.delta',
    'message.upsert',
    'run.progress',
    'run.completed',
    'run.failed',
    'run.cancelled',
  )(value) ?? (text(value) ? 'message.upsert' : undefined)

const readEventFields = fieldsOf<WorkspaceRunEvent>({
  eventId: text,
  runId: text,
  eventType: readEventType,
  operation: readOperation,
  operationId: text,
  upstreamRunId: text,
  parentMessageId: text,
  taskId: text,
  createdAt: time,
  message: readMessageChange,
})
export const readRunEvent: Read<WorkspaceRunEvent> = value => {
  const event = readEventFields(value)
  const { runId, eventType } = event ?? {}
  if (!runId || !eventType) return undefined
  // The run and the type can't be made up, but the id and the time can. An event without an id
  // gets a different one each time it is read, so it can't be recognized as a repetition.
  return { eventId: crypto.randomUUID(), createdAt: Date.now(), ...event, runId, eventType }
}

const readSnapshotFields = fieldsOf<TaskSnapshot>({
  runId: text,
  conversationId: text,
  status: oneOf('pending', 'running', 'completed', 'failed', 'cancelled', 'interrupted'),
  operation: readOperation,
  parentMessageId: text,
  upstreamRunId: text,
  lastEventId: text,
  createdAt: time,
  completedAt: time,
  tasks: listOf(readTask),
  recentEvents: listOf(readRunEvent),
  // The service may send one message or a list. Null has to be caught first, or it would be
  // wrapped as a list with one unreadable entry.
  latestProgress: value =>
    value == null ? undefined : readMessageChanges(Array.isArray(value) ? value : [value]),
})
/** An answer without any of the fields tells nothing of the run. */
export function readSnapshot(runId: string, value: unknown): TaskSnapshot | undefined {
  const snapshot = readSnapshotFields(value) ?? {}
  // Has to come before the defaults, which would make an empty answer look like a running task
  // without progress.
  if (Object.keys(snapshot).length === 0) return undefined
  // An answer without a readable status counts as running. The caller's `runId` stands last and
  // overrides the one in the answer.
  return { status: 'running', tasks: [], recentEvents: [], latestProgress: [], ...snapshot, runId }
}

/** The service may leave out the file's name, which the caller knows. */
export const readUpload: Read<Omit<UploadedFile, 'fileName'> & { fileName?: string }> = value => {
  const { uploadId, ...upload } =
    fieldsOf<UploadedFile>({
      uploadId: text,
      fileName: text,
      contentType: text,
      sizeBytes: count,
      textCharacters: count,
    })(value) ?? {}
  // An upload is of no use without its id, so a missing or empty one makes the whole answer
  // undefined.
  return uploadId ? { uploadId, ...upload } : undefined
}

const readKind = oneOf('report', 'ppt')

/**
 * Needs nothing but an id: an artifact of an unknown kind is listed as a report, and one without a
 * title gets an empty one.
 */
export const readArtifacts = listOf(
  identified<WorkspaceArtifact>(
    fieldsOf<WorkspaceArtifact>({
      id: text,
      kind: readKind,
      title: text,
      createdAt: time,
      conversationId: text,
    }),
    () => ({ kind: 'report', title: '', createdAt: Date.now(), conversationId: '' }),
  ),
)

const readTemplateFields = fieldsOf<WorkspaceTemplate>({
  kind: readKind,
  templateCode: text,
  templateName: text,
  description: text,
  outline: listOf(readOutlineItem),
  defaultSelected: truthy,
})
export const readTemplates = listOf((value): WorkspaceTemplate | undefined => {
  const template = readTemplateFields(value)
  const { kind, templateCode } = template ?? {}
  // Unlike an artifact, a template of an unknown kind is dropped, and so is one without a code. A
  // missing name is replaced by the code: `{ kind: 'ppt', templateCode: 'x' }` is named "x".
  if (!kind || !templateCode) return undefined
  return { templateName: templateCode, description: '', outline: [], ...template, kind, templateCode }
})

const readTheme = identified<PptTheme>(
  fieldsOf<PptTheme>({ id: text, title: text, thumbnail: webAddress }),
  () => ({ title: '' }),
)
/**
 * `total` is what the cloud says and isn't derived from `items`: if it is missing, it is 0 even
 * when themes have come.
 */
export const readThemePage = (value: unknown): PptThemePage => ({
  items: [],
  total: 0,
  ...fieldsOf<PptThemePage>({ items: listOf(readTheme), total: count })(value),
})
