/**
 * Requests to the cloud's workspace service, and its answers. All paths lie below
 * "/halvik-fennaro/api/meeting-workspace". The answers stand in the field `data` of the meeting service's usual record.
 */

/** How closely an answer must keep to its sources. */
export type ResponseMode = 'strict' | (string & {})

/** The meetings that the questions of a conversation cover. */
export interface SessionScope {
  label: string
  projectName: string
  /** Written YYYY-MM-DD, like `dateTo`. */
  dateFrom: string
  dateTo: string
  meetingType: string
  meetingIds: string[]
  meetingCount: number
  durationHours: number
  participantCount: number
  /** The number of meetings left out because the user may not read them. */
  restrictedCount: number
}

/** Meetings or files that belong to one question only. Each name stands at the same place as its id. */
export interface TemporaryReference {
  mode: 'none' | 'meetings' | 'files'
  meetingIds: string[]
  meetingNames: string[]
  attachmentIds: string[]
  fileNames: string[]
}

export type WorkspaceRole =
  | 'user'
  | 'assistant'
  | 'system'
  | 'error'
  /** The model's thoughts, which are never shown. */
  | 'reasoning'
  /** A plan of tasks, which the user may have to confirm. */
  | 'task_understanding'
  | 'task_progress'
  | 'report_outline'
  | 'ppt_outline'
  | 'report_result'
  | 'ppt_result'

export type TaskStatus =
  | 'pending'
  | 'queued'
  | 'running'
  | 'waiting_user_input'
  | 'completed'
  | 'failed'
  | 'cancelled'

export interface WorkspaceTask {
  id: string
  title?: string
  status?: TaskStatus
  type?: string
  /** From 0 to 100. */
  progress?: number
  progressLabel?: string
  runId?: string
  parentMessageId?: string
  messageId?: string
}

export interface OutlineItem {
  id: string
  title: string
  enabled: boolean
}

/** A passage from which an answer was drawn. */
export interface WorkspaceCitation {
  id?: string
  /** The passage's number in the answer's text, from 1. */
  index?: number
  sourceType?: 'meeting' | 'file' | 'web'
  meetingId?: string
  meetingTitle?: string
  meetingDate?: string
  speaker?: string
  /** The time in the recording, as HH:MM:SS. */
  time?: string
  fileName?: string
  page?: Mark
  section?: string
  url?: string
  title?: string
  publishedAt?: string
  text?: string
  context?: string
  transcriptQuality?: 'high' | 'medium' | 'low'
}

export interface ResultMeta {
  title?: string
  period?: string
  meetingCount?: number
  wordCount?: number
  pageCount?: number
  sourceCount?: number
  progress?: number
  fileUrl?: string
  fileName?: string
}

/** Kept exactly as the service sent it, because it may have to be sent back. */
type Mark = string | number

export interface WorkspaceMessage {
  id: string
  role: WorkspaceRole
  /** Markdown in answers and reports. */
  content: string
  /** Milliseconds. */
  createdAt: number
  /** The message that this one belongs to. */
  parentMessageId?: string
  /** The older name of `parentMessageId`. */
  anchorMessageId?: string
  /** The task, of a plan, to which this message belongs. */
  taskId?: string
  taskRunId?: string
  draftId?: string
  tasks?: WorkspaceTask[]
  /** For a plan of tasks: whether it starts only after the user has confirmed it. */
  requiresConfirmation?: boolean
  scopeSummary?: string
  citations?: WorkspaceCitation[]
  resultMeta?: ResultMeta
  /** "scope_too_large", "permission", "empty", "network", "generate_fail", "quality"… */
  errorKind?: string
  /** The user's choices after an error, as Chinese keys: "重试" (retry), "继续分析" (go on), "缩小范围" (narrow the scope)… */
  actions?: string[]
  temporaryReference?: TemporaryReference

  // An outline, and the fields that its confirmation sends back.
  outline?: OutlineItem[]
  templateCode?: string
  templateName?: string
  templateVersion?: Mark
  reportTitle?: string
  reportType?: string
  audience?: string
  targetPageCount?: number
  maxPageCount?: number
  outlineRevision?: Mark
  outlineHash?: Mark
  presentationType?: string
  recommendedTemplateCode?: string
}

/** A message that is new or has changed. The service may send only the changed fields. */
export type MessageChange = Pick<WorkspaceMessage, 'id'> & Partial<WorkspaceMessage>

export interface WorkspaceConversation {
  id: string
  title?: string
  deviceSn?: string
  environment?: string
  scopeSnapshot?: SessionScope
  responseMode?: ResponseMode
  /** Milliseconds. */
  updatedAt?: number
  messages?: WorkspaceMessage[]
}

/** Describes the asking application, in every request that creates a conversation. */
export interface WorkspaceRequestContext {
  environment: 'dev' | 'prod'
  /** Serial number of the kit to which the conversation belongs. */
  deviceSn: string
  client: { platform: string; appVersion: string; locale: string }
}

/** `POST /conversations`. */
export interface NewConversation {
  title: string
  scope: SessionScope
  responseMode: ResponseMode
}

/**
 * `GET /conversations/{id}/messages?limit=50&cursor=…`. Without a cursor it answers the newest page. Each page begins
 * with its oldest message.
 */
export interface MessagePage {
  messages: WorkspaceMessage[]
  /** The cursor of the next older page. */
  nextCursor: string | null
  hasMore: boolean
}

/** `POST /conversations/{id}/ask`. */
export interface AskRequest {
  question: string
  responseMode: ResponseMode
  referencePolicy: 'explicit'
  /** Holds one group or none. */
  referenceGroups: { groupId: 'primary'; meetingIds: string[]; attachmentIds: string[] }[]
  temporaryReference: TemporaryReference
}

/** `POST /conversations/{id}/tasks/confirm`. */
export interface ConfirmTasksRequest {
  messageId: string
  tasks: WorkspaceTask[]
}

type OutlineConfirmation = { messageId: string; outline: OutlineItem[] } & Pick<
  WorkspaceMessage,
  'taskRunId' | 'taskId' | 'draftId' | 'templateCode' | 'templateName'
>

/** `POST /conversations/{id}/report/confirm`. The answer may take eleven minutes. */
export interface ConfirmReportRequest extends OutlineConfirmation {
  reportTitle: string
  reportType: string
  audience: string
  templateVersion?: Mark
  outputFormats: string[]
}

/** `POST /conversations/{id}/ppt/confirm`. The answer may take eleven minutes. */
export interface ConfirmPptRequest
  extends
    OutlineConfirmation,
    Pick<
      WorkspaceMessage,
      'maxPageCount' | 'outlineRevision' | 'outlineHash' | 'presentationType' | 'recommendedTemplateCode'
    > {
  targetPageCount: number
  outlineEditedBy: 'user'
  /** Without it the cloud chooses a theme. */
  themeId?: string
}

/** `POST /conversations/{id}/apply-template`. The first of the answered `messages` is the changed outline. */
export interface ApplyTemplateRequest {
  messageId: string
  kind: DocumentKind
  templateCode: string
}

/**
 * The answer to asking a question and to confirming tasks, a report or a slide deck: the id of the run that has
 * started, or, if there is nothing to wait for, the resulting messages. Older services call the id `taskRunId`.
 */
export interface RunReply {
  runId?: string
  taskRunId?: string
  messages?: MessageChange[]
}

export type RunOperation = 'ask' | 'task_confirm' | 'report_generate' | 'ppt_generate'
export type RunStatus = 'pending' | 'running' | 'completed' | 'failed' | 'cancelled' | 'interrupted'

export type RunEventType =
  /** The next piece of an answer's text. */
  | 'assistant.delta'
  /** A message that is new or has changed. */
  | 'message.upsert'
  | 'run.progress'
  | 'run.completed'
  | 'run.failed'
  | 'run.cancelled'

/**
 * An event of the stream `GET /tasks/{runId}/stream?afterEventId=…`. Each event is one line `data: {"data": <event>}`
 * and an empty line. Without `afterEventId` the stream begins with the run's first event.
 */
export interface WorkspaceRunEvent {
  /** Unique among all runs. */
  eventId: string
  runId: string
  eventType: RunEventType
  operation?: RunOperation
  operationId?: string
  upstreamRunId?: string
  parentMessageId?: string
  taskId?: string
  /** Milliseconds. */
  createdAt: number
  message?: MessageChange
}

/** `GET /tasks/{runId}`. */
export interface TaskSnapshot {
  runId: string
  conversationId?: string
  status: RunStatus
  operation?: RunOperation
  parentMessageId?: string
  upstreamRunId?: string
  lastEventId?: string
  createdAt?: number
  completedAt?: number
  tasks: WorkspaceTask[]
  recentEvents: WorkspaceRunEvent[]
  /** One `task_progress` message for each task. */
  latestProgress: MessageChange[]
}

/** `POST /conversations/{id}/files`, a form with the parts `file` and `documentType`. */
export interface UploadedFile {
  uploadId: string
  fileName: string
  contentType?: string
  sizeBytes?: number
  textCharacters?: number
}

export type DocumentKind = 'report' | 'ppt'

/** `GET /templates?kind=…` answers a list of templates. */
export interface WorkspaceTemplate {
  kind: DocumentKind
  templateCode: string
  templateName: string
  description: string
  outline: OutlineItem[]
  defaultSelected?: boolean
}

export interface PptTheme {
  id: string
  title: string
  thumbnail?: string
}

/** `GET /ppt/themes?start=0&size=12&keywords=…`. */
export interface PptThemePage {
  items: PptTheme[]
  /** The number of themes on all pages together. */
  total: number
}

/** A finished report or slide deck. `GET /artifacts?kind=…` answers a list of them. */
export interface WorkspaceArtifact {
  id: string
  kind: DocumentKind
  title: string
  createdAt: number
  conversationId: string
}
