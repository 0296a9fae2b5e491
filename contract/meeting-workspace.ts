/**
 * What the cloud's workspace service is asked and answers, below "/halvik-fennaro/api/meeting-workspace".
 * Each answer stands in the `data` of the meeting service's usual record.
 */

/** Under which conditions an answer may go beyond its sources. */
export type ResponseMode = 'strict' | (string & {})

/** The meetings that the questions of a conversation cover. */
export interface SessionScope {
  label: string
  projectName: string
  /** YYYY-MM-DD, as `dateTo`. */
  dateFrom: string
  dateTo: string
  meetingType: string
  meetingIds: string[]
  meetingCount: number
  durationHours: number
  participantCount: number
  /** Meetings that the user may not read. */
  restrictedCount: number
}

/** What goes with one question only. Ids and names are in step. */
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
  /** Never shown. */
  | 'reasoning'
  /** A plan of tasks. */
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
  /** 0 to 100. */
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

/** A passage that an answer stands on. */
export interface WorkspaceCitation {
  id?: string
  /** The number that the answer's text uses for it, from 1. */
  index?: number
  sourceType?: 'meeting' | 'file' | 'web'
  meetingId?: string
  meetingTitle?: string
  meetingDate?: string
  speaker?: string
  /** HH:MM:SS in the recording. */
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

/** Given back as it came. */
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
  /** An older name of the same. */
  anchorMessageId?: string
  /** The task of a plan that it serves. */
  taskId?: string
  taskRunId?: string
  draftId?: string
  tasks?: WorkspaceTask[]
  /** Of a plan. False: it starts without the user. */
  requiresConfirmation?: boolean
  scopeSummary?: string
  citations?: WorkspaceCitation[]
  resultMeta?: ResultMeta
  /** "scope_too_large", "permission", "empty", "network", "generate_fail", "quality"… */
  errorKind?: string
  /** Keys of what can be done about it, in Chinese: "重试", "继续分析", "缩小范围"… */
  actions?: string[]
  temporaryReference?: TemporaryReference

  // An outline, and what its confirmation sends back.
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

/** Who asks: goes with every request that creates a conversation. */
export interface WorkspaceRequestContext {
  environment: 'dev' | 'prod'
  /** Serial number of the kit that the conversation is bound to. */
  deviceSn: string
  client: { platform: string; appVersion: string; locale: string }
}

/** `POST /conversations`. */
export interface NewConversation {
  title: string
  scope: SessionScope
  responseMode: ResponseMode
}

/** `GET /conversations/{id}/messages?limit=50&cursor=…`: without a cursor the newest page. Oldest message first. */
export interface MessagePage {
  messages: WorkspaceMessage[]
  /** Of the next older page. */
  nextCursor: string | null
  hasMore: boolean
}

/** `POST /conversations/{id}/ask`. */
export interface AskRequest {
  question: string
  responseMode: ResponseMode
  referencePolicy: 'explicit'
  /** One group at most. */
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

/** `POST /conversations/{id}/report/confirm`. May take eleven minutes. */
export interface ConfirmReportRequest extends OutlineConfirmation {
  reportTitle: string
  reportType: string
  audience: string
  templateVersion?: Mark
  outputFormats: string[]
}

/** `POST /conversations/{id}/ppt/confirm`. May take eleven minutes. */
export interface ConfirmPptRequest
  extends
    OutlineConfirmation,
    Pick<
      WorkspaceMessage,
      'maxPageCount' | 'outlineRevision' | 'outlineHash' | 'presentationType' | 'recommendedTemplateCode'
    > {
  targetPageCount: number
  outlineEditedBy: 'user'
  /** None: the cloud chooses one. */
  themeId?: string
}

/** `POST /conversations/{id}/apply-template`. Answers `messages`, the first of which is the changed outline. */
export interface ApplyTemplateRequest {
  messageId: string
  kind: DocumentKind
  templateCode: string
}

/**
 * How the four requests that may start a run are answered: with its id, else with what has come of it already.
 * Older services say `taskRunId`.
 */
export interface RunReply {
  runId?: string
  taskRunId?: string
  messages?: WorkspaceMessage[]
}

export type RunOperation = 'ask' | 'task_confirm' | 'report_generate' | 'ppt_generate'
export type RunStatus = 'pending' | 'running' | 'completed' | 'failed' | 'cancelled' | 'interrupted'

export type RunEventType =
  /** More text of an answer. */
  | 'assistant.delta'
  /** A message as a whole. */
  | 'message.upsert'
  | 'run.progress'
  | 'run.completed'
  | 'run.failed'
  | 'run.cancelled'

/**
 * What `GET /tasks/{runId}/stream?afterEventId=…` sends: each frame is one line `data: {"data": <event>}` and an
 * empty line. Without `afterEventId` it begins with the run's first event.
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
  message?: WorkspaceMessage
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
  latestProgress: WorkspaceMessage[]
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

/** `GET /templates?kind=…` answers a list of them. */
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
  /** Of all pages. */
  total: number
}

/** `GET /artifacts?kind=…` answers a list of them: finished reports and decks. */
export interface WorkspaceArtifact {
  id: string
  kind: DocumentKind
  title: string
  createdAt: number
  conversationId: string
}
