import type {
  ConfirmReportRequest,
  NewConversation,
  RunEventType,
  RunReply,
  WorkspaceConversation,
  WorkspaceMessage,
} from '#contract/meeting-workspace'
import { HttpApiError } from '../../base/cloud/http-api-error'
import { ownRecords } from '../../base/cloud/own-records'
import { pause } from '../../base/pause'
import { outlineByTemplate } from '../built-in-templates'
import type { WorkspaceService } from '../cloud-workspace'
import { DEFAULT_SESSION_SCOPE } from '../workspace-state'
import { answer, deck, outcome, prepare, report, say } from './samples'

/** Answers with samples, without the cloud; chosen when the application is built. Conversations last as long as the window. */

const RECORD = 'meeting-workspace-demonstration'
const MAX_CONVERSATIONS = 40
const ANSWER_MS = 500
const TASK_MS = 400
const PAGES = 8
const PAGE_MS = 180

type Kept = WorkspaceConversation & { messages: WorkspaceMessage[] }

/** All conversations; the one that was used last comes first. */
const readAll = () => JSON.parse(ownRecords.getItem(RECORD) ?? '[]') as Kept[]

function keep(conversation: Kept): Kept {
  const asked = conversation.messages.find(({ role }) => role === 'user')
  const kept = {
    ...conversation,
    title: asked?.content.slice(0, 36) ?? conversation.title,
    updatedAt: Date.now(),
  }
  const others = readAll().filter(({ id }) => id !== kept.id)
  ownRecords.setItem(RECORD, JSON.stringify([kept, ...others].slice(0, MAX_CONVERSATIONS)))
  return kept
}

const find = async (id: string): Promise<Kept> => {
  const found = readAll().find(conversation => conversation.id === id)
  if (!found) throw new HttpApiError('No such conversation', { httpStatus: 404 })
  return found
}

async function add(id: string, ...messages: WorkspaceMessage[]): Promise<WorkspaceMessage[]> {
  const conversation = await find(id)
  keep({ ...conversation, messages: [...conversation.messages, ...messages] })
  return messages
}

/** Changes a message, and answers it. */
async function change(
  id: string,
  messageId: string,
  patch: (message: WorkspaceMessage) => Partial<WorkspaceMessage> | undefined,
): Promise<WorkspaceMessage[]> {
  const conversation = await find(id)
  const messages = conversation.messages.map(message =>
    message.id === messageId ? { ...message, ...patch(message) } : message,
  )
  keep({ ...conversation, messages })
  return messages.filter(message => message.id === messageId)
}

/** Notes in the outline that the user has confirmed it, and adds what comes of it. */
const confirm = async (
  id: string,
  { messageId, outline }: Pick<ConfirmReportRequest, 'messageId' | 'outline'>,
  note: string,
  result: WorkspaceMessage,
): Promise<RunReply> => ({
  messages: [
    ...(await change(id, messageId, ({ content }) => ({ outline, content: `${content}\n${note}` }))),
    ...(await add(id, { ...result, parentMessageId: messageId })),
  ],
})

const create = async ({ title, scope, responseMode }: NewConversation): Promise<Kept> =>
  keep({ id: `conv-${crypto.randomUUID()}`, title, scopeSnapshot: scope, responseMode, messages: [] })

/** The messages that a run brings, one by one. The conversation keeps all but those about progress. */
type Work = AsyncGenerator<WorkspaceMessage>
const runs = new Map<string, { conversationId: string; work: Work; stopped: boolean }>()

function start(conversationId: string, work: Work): RunReply {
  const runId = crypto.randomUUID()
  runs.set(runId, { conversationId, work, stopped: false })
  return { runId }
}
const runOf = (runId: string) => {
  const run = runs.get(runId)
  if (!run) throw new HttpApiError('No such run', { httpStatus: 404 })
  return run
}

async function* think(messages: WorkspaceMessage[]): Work {
  await pause(ANSWER_MS)
  yield* messages
}

async function* carryOut({ id: parentMessageId, tasks = [] }: WorkspaceMessage): Work {
  for (const task of tasks) {
    const place = { parentMessageId, taskId: task.id }
    const at = (progress: number, progressLabel: string) =>
      say('task_progress', '任务执行中', {
        ...place,
        tasks: [{ ...task, status: 'running', progress, progressLabel }],
      })
    yield at(0, '进行中')
    if (!task.id.includes('ppt')) await pause(TASK_MS)
    else
      for (let page = 1; page <= PAGES; page++) {
        await pause(PAGE_MS)
        yield at(Math.round((page * 100) / PAGES), `正在生成 PPT，第 ${page}/${PAGES} 页`)
      }
    for (const message of outcome(task)) yield { ...message, ...place }
  }
}

export const demoWorkspace: WorkspaceService = {
  resolveDeviceSn: () => 'demonstration',

  createConversation: create,
  getOrCreateConversation: async fields => readAll()[0] ?? create(fields),
  listConversations: async () => readAll(),
  getConversation: find,
  getBoundConversation: find,
  getMessages: async id => ({ messages: (await find(id)).messages, nextCursor: null, hasMore: false }),
  async deleteConversation(id) {
    ownRecords.setItem(RECORD, JSON.stringify(readAll().filter(conversation => conversation.id !== id)))
  },

  async updateScope(id, scope) {
    const before = (await find(id)).scopeSnapshot?.meetingCount ?? 0
    const content = `当前会话范围已从 ${before} 场会议调整为 ${scope.meetingCount} 场会议，仅影响后续问题。`
    if (before !== scope.meetingCount)
      await add(id, say('system', content, { actions: ['重新生成上一条回答'] }))
    return keep({ ...(await find(id)), scopeSnapshot: scope })
  },

  async ask(id, { question, responseMode, temporaryReference }) {
    const { scopeSnapshot = DEFAULT_SESSION_SCOPE } = await find(id)
    await add(id, say('user', question, { temporaryReference }))
    const ready = prepare(question, scopeSnapshot)
    if (ready) return { messages: await add(id, ready) }
    return start(id, think(answer(question, responseMode, scopeSnapshot)))
  },
  async confirmTasks(id, { messageId }) {
    const plan = (await find(id)).messages.find(message => message.id === messageId)
    return plan ? start(id, carryOut(plan)) : {}
  },
  confirmReport: (id, request) => confirm(id, request, '（已确认目录）', report(request.outline)),
  confirmPpt: (id, request) => confirm(id, request, '（已确认大纲）', deck(request.outline)),
  applyTemplate: async (id, { messageId, kind, templateCode }) =>
    (await change(id, messageId, () => outlineByTemplate(kind, templateCode)))[0],

  uploadTextAttachment: async (_id, { name: fileName }) => ({
    uploadId: `mock-${Date.now()}-${fileName}`,
    fileName,
  }),
  deleteUploadedFile: async () => undefined,

  async cancelTask(runId) {
    runOf(runId).stopped = true
  },
  async getTaskSnapshot(runId) {
    const { conversationId } = runOf(runId)
    return { runId, conversationId, status: 'running', tasks: [], recentEvents: [], latestProgress: [] }
  },
  async subscribeTaskStream({ runId }, { signal, onOpen, onEvent }) {
    const run = runOf(runId)
    const tell = (eventType: RunEventType, message?: WorkspaceMessage) =>
      onEvent({ eventId: crypto.randomUUID(), runId, eventType, createdAt: Date.now(), message })
    onOpen()
    for await (const message of run.work) {
      if (signal.aborted || run.stopped) break
      if (message.role !== 'task_progress') await add(run.conversationId, message)
      tell('message.upsert', message)
    }
    tell(run.stopped ? 'run.cancelled' : 'run.completed')
  },

  listArtifacts: async () => [],
  listTemplates: async () => [],
  listPptThemes: async () => ({ items: [], total: 0 }),
}
