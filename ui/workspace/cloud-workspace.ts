import type {
  ApplyTemplateRequest,
  AskRequest,
  ConfirmPptRequest,
  ConfirmReportRequest,
  ConfirmTasksRequest,
  DocumentKind,
  MessageChange,
  MessagePage,
  NewConversation,
  PptThemePage,
  RunReply,
  SessionScope,
  TaskSnapshot,
  UploadedFile,
  WorkspaceArtifact,
  WorkspaceConversation,
  WorkspaceRequestContext,
  WorkspaceRunEvent,
  WorkspaceTemplate,
} from '#contract/meeting-workspace'
import {
  cloudJsonDelete,
  cloudJsonGet,
  cloudJsonPost,
  cloudJsonPut,
  type CloudJsonOptions,
} from '../base/cloud/cloud-json'
import { openCloudEventStream } from '../base/cloud/event-stream'
import { HttpApiError, isHttpApiError } from '../base/cloud/http-api-error'
import { readSessionToken } from '../base/cloud/session-token'
import { getTranslator } from '../base/i18n/i18n'
import { eventsOfMessage, type FollowedRun } from './older-events'
import { buildWorkspaceContext, resolveWorkspaceDeviceSn } from './workspace-context'
import { countRoles, logInfo, logWarning, reasonOf } from './workspace-log'
import {
  readArtifacts,
  readChangedOutline,
  readConversation,
  readConversations,
  readMessageChange,
  readMessagePage,
  readRunEvent,
  readRunReply,
  readSnapshot,
  readTemplates,
  readThemePage,
  readUpload,
} from './workspace-records'

const API = '/halvik-fennaro/api/meeting-workspace'
const conversation = (id: string, part = '') => `${API}/conversations/${encodeURIComponent(id)}${part}`
const task = (id: string, part = '') => `${API}/tasks/${encodeURIComponent(id)}${part}`

/** For requests that the service only has to look up or write down. */
const QUICK_TIMEOUT_MS = 20_000
/** Short, since the user is waiting at a stream that has fallen silent. */
const SNAPSHOT_TIMEOUT_MS = 10_000
/** The service may reply with the complete answer, instead of starting a run. */
const ANSWER_TIMEOUT_MS = 300_000
/** The same for a report or a deck, which takes longer. */
const DOCUMENT_TIMEOUT_MS = 660_000
const MESSAGES_PER_PAGE = 50

/** The service's code for a conversation that belongs to another kit, or no longer exists. */
const CONVERSATION_GONE = 9201
export const isMissingConversationError = (error: unknown): boolean =>
  isHttpApiError(error) && (error.httpStatus === 404 || error.bizCode === CONVERSATION_GONE)

interface TaskStreamOptions {
  /** The last event that is known: the stream goes on behind it. */
  afterEventId?: string
  signal: AbortSignal
  onOpen: () => void
  onEvent: (event: WorkspaceRunEvent) => void
}

// `httpShowError` is off, since the callers tell the user what went wrong.
const quick = { httpShowError: false, timeout: QUICK_TIMEOUT_MS }
const get = async (path: string, options?: CloudJsonOptions): Promise<unknown> =>
  (await cloudJsonGet(path, { ...quick, ...options })).data
const post = async (path: string, body: unknown, options?: CloudJsonOptions): Promise<unknown> =>
  (await cloudJsonPost(path, body, { ...quick, ...options })).data

const isBoundTo = (
  { deviceSn, environment }: WorkspaceConversation,
  context: WorkspaceRequestContext,
): boolean => deviceSn === context.deviceSn && environment?.toLowerCase() === context.environment

function required<T>(record: T | undefined): T {
  if (!record) throw new HttpApiError(getTranslator()('devices.ipc.httpBizErrorUnknown'))
  return record
}
const requireConversation = (value: unknown): WorkspaceConversation => required(readConversation(value))

const create = async (
  fields: NewConversation,
  context: WorkspaceRequestContext,
  options?: CloudJsonOptions,
) => requireConversation(await post(`${API}/conversations`, { ...fields, ...context }, options))

async function createMissing(fields: NewConversation, context: WorkspaceRequestContext) {
  const { deviceSn, environment } = context
  logWarning('creating conversation', {
    deviceSn,
    environment,
    reason: 'no-matching-current-conversation',
  })
  const created = await create(fields, context)
  logInfo('conversation created', describe(created))
  return created
}

/** With a `context`, another kit's conversation counts as missing. */
async function getConversation(
  id: string,
  context?: WorkspaceRequestContext,
): Promise<WorkspaceConversation> {
  const found = requireConversation(await get(conversation(id)))
  const matches = !context || isBoundTo(found, context)
  const details = { requestedId: id, ...describe(found), ...describeExpected(context) }
  logInfo('conversation result', {
    ...details,
    validateBinding: context !== undefined,
    bindingMatches: matches,
  })
  if (matches) return found
  logWarning('conversation binding mismatch', { ...details, decision: 'resolve-current-or-create' })
  throw new HttpApiError(getTranslator()('meetingWorkspace.notices.otherDevice'), {
    bizCode: CONVERSATION_GONE,
  })
}

/** The kit's conversation that was used last. The cloud may still list some that it no longer opens. */
async function findListed(context: WorkspaceRequestContext, noneIfMissing: (error: unknown) => undefined) {
  const listed = (await cloudWorkspace.listConversations().catch(noneIfMissing)) ?? []
  const newestFirst = listed
    .filter(one => isBoundTo(one, context))
    .sort((one, other) => (other.updatedAt ?? 0) - (one.updatedAt ?? 0))
  for (const { id } of newestFirst) {
    const found = await getConversation(id).catch(noneIfMissing)
    if (found) return found
  }
  return undefined
}

const describe = (found: WorkspaceConversation | undefined) => ({
  id: found?.id ?? '(none)',
  deviceSn: found?.deviceSn ?? '(missing)',
  environment: found?.environment ?? '(missing)',
  messageCount: found?.messages?.length ?? 0,
})

const describeExpected = (context?: WorkspaceRequestContext) => ({
  expectedDeviceSn: context?.deviceSn ?? '(not-validated)',
  expectedEnvironment: context?.environment ?? '(not-validated)',
})

/** The requests to the cloud's workspace service. They keep no state. */
export const cloudWorkspace = {
  /** The serial number of the kit whose conversation is shown; "" while there is no kit. */
  resolveDeviceSn: (): string => resolveWorkspaceDeviceSn(),

  /** Also tells the user when the network or the login has failed. */
  createConversation: async (fields: NewConversation): Promise<WorkspaceConversation> =>
    create(fields, await buildWorkspaceContext(), { httpShowError: true }),

  /** The conversation that the cloud holds for the selected kit, or a new one. */
  async getOrCreateConversation(fields: NewConversation): Promise<WorkspaceConversation> {
    const context = await buildWorkspaceContext()
    const expected = describeExpected(context)
    logInfo('resolve current conversation', expected)
    const noneIfMissing = (error: unknown): undefined => {
      const isMissing = isMissingConversationError(error)
      const decision = isMissing ? 'create-new' : 'throw'
      logWarning('current conversation failed', { ...reasonOf(error), decision })
      if (!isMissing) throw error
    }
    const current = readConversation(await get(`${API}/conversations/current`).catch(noneIfMissing))
    // The current one may be another kit's: the one that was used last. A new one would take the place of this kit's for good.
    const isOwn = current !== undefined && isBoundTo(current, context)
    const found = isOwn ? current : await findListed(context, noneIfMissing)
    logInfo('current conversation result', {
      ...describe(found ?? current),
      ...expected,
      matches: found !== undefined,
      decision: found ? 'reuse-current' : 'create-new',
    })
    return found ?? createMissing(fields, context)
  },

  listConversations: async (): Promise<WorkspaceConversation[]> =>
    readConversations(await get(`${API}/conversations`)) ?? [],

  getConversation: (id: string): Promise<WorkspaceConversation> => getConversation(id),

  /** Fails for another kit's conversation as if the conversation were missing. */
  getBoundConversation: async (id: string): Promise<WorkspaceConversation> =>
    getConversation(id, await buildWorkspaceContext()),

  async getMessages(id: string, cursor?: string): Promise<MessagePage> {
    const params = { limit: MESSAGES_PER_PAGE, cursor }
    const page = readMessagePage(await get(conversation(id, '/messages'), { params }))
    const { messages, nextCursor, hasMore } = page
    logInfo('conversation messages result', {
      conversationId: id,
      requestedCursor: cursor ?? '(first-page)',
      count: messages.length,
      roles: countRoles(messages),
      messageMeta: messages
        .map(({ id, role, content, createdAt }) => `${id} ${role} ${content.length} ${createdAt}`)
        .join(', '),
      nextCursor,
      hasMore,
    })
    return page
  },

  async deleteConversation(id: string): Promise<void> {
    await cloudJsonDelete(conversation(id), quick)
  },

  updateScope: async (id: string, scope: SessionScope): Promise<WorkspaceConversation | undefined> =>
    readConversation((await cloudJsonPut(conversation(id, '/scope'), { scope }, quick)).data),

  ask: async (id: string, request: AskRequest): Promise<RunReply> =>
    readRunReply(await post(conversation(id, '/ask'), request, { timeout: ANSWER_TIMEOUT_MS })),
  confirmTasks: async (id: string, request: ConfirmTasksRequest): Promise<RunReply> =>
    readRunReply(await post(conversation(id, '/tasks/confirm'), request, { timeout: ANSWER_TIMEOUT_MS })),
  confirmReport: async (id: string, request: ConfirmReportRequest): Promise<RunReply> =>
    readRunReply(await post(conversation(id, '/report/confirm'), request, { timeout: DOCUMENT_TIMEOUT_MS })),
  confirmPpt: async (id: string, request: ConfirmPptRequest): Promise<RunReply> =>
    readRunReply(await post(conversation(id, '/ppt/confirm'), request, { timeout: DOCUMENT_TIMEOUT_MS })),
  /** Answers the changed outline, if the service changes it. It may write a new one, so the usual time-out holds. */
  applyTemplate: async (id: string, request: ApplyTemplateRequest): Promise<MessageChange | undefined> =>
    readChangedOutline(
      request.messageId,
      await post(conversation(id, '/apply-template'), request, { timeout: undefined }),
    ),

  async uploadTextAttachment(id: string, file: File, signal?: AbortSignal): Promise<UploadedFile> {
    const form = new FormData()
    form.append('file', file)
    form.append('documentType', 'auto')
    const reply = await post(conversation(id, '/files'), form, { signal, timeout: ANSWER_TIMEOUT_MS })
    return { fileName: file.name, ...required(readUpload(reply)) }
  },
  async deleteUploadedFile(id: string, uploadId: string): Promise<void> {
    await cloudJsonDelete(conversation(id, `/files/${encodeURIComponent(uploadId)}`), quick)
  },

  async cancelTask(runId: string): Promise<void> {
    await post(task(runId, '/cancel'), {})
  },
  getTaskSnapshot: async (runId: string, signal?: AbortSignal): Promise<TaskSnapshot> =>
    required(readSnapshot(runId, await get(task(runId), { signal, timeout: SNAPSHOT_TIMEOUT_MS }))),
  /** Brings the run's events until its stream ends, breaks or is no longer wanted. Never rejects. */
  async subscribeTaskStream(run: FollowedRun, { afterEventId, signal, ...tell }: TaskStreamOptions) {
    const query = afterEventId ? `?afterEventId=${encodeURIComponent(afterEventId)}` : ''
    const stream = openCloudEventStream({
      path: task(run.runId, `/stream${query}`),
      headers: { 'access-token': readSessionToken() },
      signal,
      onOpen: tell.onOpen,
      parseData: text => readFrame(run, text),
      onPayload: events => events.forEach(tell.onEvent),
    })
    await stream.finished.catch((error: unknown) => console.warn('[meeting-workspace] task stream:', error))
  },

  listArtifacts: async (kind?: DocumentKind): Promise<WorkspaceArtifact[]> =>
    readArtifacts(await get(`${API}/artifacts`, { params: { kind } })) ?? [],
  listTemplates: async (kind?: DocumentKind): Promise<WorkspaceTemplate[]> =>
    readTemplates(await get(`${API}/templates`, { params: { kind } })) ?? [],
  listPptThemes: async ({ start = 0, size = 12, keywords = '' } = {}, signal?: AbortSignal) =>
    readThemePage(
      await get(`${API}/ppt/themes`, { params: { start, size, keywords: keywords.trim() || null }, signal }),
    ) as PptThemePage,
}

/** The functions that the cloud's service and the demonstration have in common. */
export type WorkspaceService = typeof cloudWorkspace

/**
 * The events in a piece of the stream, of which only the first line counts. Older services send bare messages.
 * Unreadable pieces are skipped.
 */
function readFrame(run: FollowedRun, text: string): WorkspaceRunEvent[] {
  try {
    const [line = ''] = text.split('\n', 1)
    const { data } = JSON.parse(line) as { data?: unknown }
    const event = readRunEvent(data)
    if (event) return [event]
    const message = readMessageChange(data)
    return message ? eventsOfMessage(run, message) : []
  } catch {
    return []
  }
}
