import { randomUUID } from 'node:crypto'
import type {
  MessagePage,
  SessionScope,
  WorkspaceConversation,
  WorkspaceMessage,
} from '#contract/meeting-workspace'
import { Refusal, signedIn, text, type Call, type Capability } from '../capability'
import { textsIn } from '../languages/texts'
import type { Attachment } from './attachments'
import type { FinishedDocument } from './documents'
import { languageOf } from '../languages/questions'
import type { Run } from './runs'

export interface Conversation extends WorkspaceConversation {
  /** E-mail address of the account that it belongs to. */
  owner: string
  /** The language of the application that made the conversation. */
  locale: string
  updatedAt: number
  messages: WorkspaceMessage[]
  /** Id of the answer that is being written, bit by bit. */
  growing?: string
  /** By upload id. */
  attachments: Map<string, Attachment>
}

export interface WorkspaceState {
  /** By id; the conversation that was used last comes last. */
  conversations: Map<string, Conversation>
  /** By run id. */
  runs: Map<string, Run>
  /** Reports and decks, by a name that nobody can guess: the browser that fetches them isn't signed in. */
  documents: Map<string, FinishedDocument>
}

export const freshWorkspace = (): WorkspaceState => ({
  conversations: new Map(),
  runs: new Map(),
  documents: new Map(),
})

/** No such conversation, or it belongs to another kit: the application then looks for the right one. */
const CONVERSATION_GONE = 9201
const PAGE_SIZE = 50
const TITLE_LENGTH = 36

export const conversationsOf = (call: Call): Conversation[] => {
  const { email } = signedIn(call)
  return [...call.state.workspace.conversations.values()].filter(({ owner }) => owner === email)
}

export const lastConversation = (call: Call): Conversation | undefined => conversationsOf(call).at(-1)

export function conversationOf(call: Call): Conversation {
  const found = conversationsOf(call).find(({ id }) => id === call.path.id)
  if (!found) throw new Refusal(CONVERSATION_GONE, 'Conversation not found')
  return found
}

export function messageOf({ messages }: Conversation, id: unknown, ...roles: WorkspaceMessage['role'][]) {
  const found = messages.find(message => message.id === id && roles.includes(message.role))
  if (!found) throw new Refusal(1001, `No such ${roles.join(' or ')}`)
  return found
}

/** Adds a message at the end, or replaces the message with the same id. */
export function keepMessage(conversation: Conversation, message: WorkspaceMessage): WorkspaceMessage {
  const at = conversation.messages.findIndex(({ id }) => id === message.id)
  conversation.messages.splice(at < 0 ? conversation.messages.length : at, 1, message)
  conversation.updatedAt = Date.now()
  return message
}

export const newMessage = (
  message: Pick<WorkspaceMessage, 'role' | 'content'> & Partial<WorkspaceMessage>,
): WorkspaceMessage => ({ id: randomUUID(), createdAt: Date.now(), ...message })

/** The question that a plan, an outline or an answer goes back to. */
export function questionBehind(conversation: Conversation, message: WorkspaceMessage): WorkspaceMessage {
  const parent = conversation.messages.find(({ id }) => id === message.parentMessageId)
  return parent ? questionBehind(conversation, parent) : message
}

/** Adds a question. The first one gives the conversation its title. */
export function keepQuestion({ state }: Call, conversation: Conversation, question: WorkspaceMessage): void {
  if (!conversation.messages.some(({ role }) => role === 'user'))
    conversation.title = question.content.slice(0, TITLE_LENGTH)
  keepMessage(conversation, question)
  const { conversations } = state.workspace
  conversations.delete(conversation.id)
  conversations.set(conversation.id, conversation)
}

/** A conversation as the application gets it. Its messages are asked for separately, in pages. */
const record = ({ id, title, deviceSn, environment, scopeSnapshot, responseMode, updatedAt }: Conversation) =>
  ({
    id,
    title,
    deviceSn,
    environment,
    scopeSnapshot,
    responseMode,
    updatedAt,
  }) satisfies WorkspaceConversation

function page({ messages }: Conversation, limit: number, cursor: string | null): MessagePage {
  const end = cursor === null ? messages.length : messages.findIndex(({ id }) => id === cursor)
  if (end < 0) throw new Refusal(1001, 'No such cursor')
  const start = Math.max(0, end - limit)
  return {
    messages: messages.slice(start, end),
    nextCursor: start > 0 ? (messages[start]?.id ?? null) : null,
    hasMore: start > 0,
  }
}

/** Changes which meetings the next questions cover, and notes the change in the conversation. */
function changeScope(conversation: Conversation, scope: SessionScope): WorkspaceMessage[] | undefined {
  const before = conversation.scopeSnapshot?.meetingCount ?? 0
  conversation.scopeSnapshot = scope
  const question = conversation.messages.findLast(({ role }) => role === 'user')
  if (!question || before === scope.meetingCount) return undefined
  const { assistant } = textsIn(languageOf(question.content, conversation.locale))
  const content = assistant.scopeChanged(before, scope.meetingCount)
  keepMessage(conversation, newMessage({ role: 'system', content, actions: ['重新生成上一条回答'] }))
  return conversation.messages
}

/** Puts old messages at the beginning of the last conversation. Returns how many messages it then has. */
export function addOldMessages({ conversations }: WorkspaceState, count: number): number {
  const last = [...conversations.values()].at(-1)
  const old = Array.from({ length: count }, (_, index) =>
    newMessage({
      role: index % 2 === 0 ? 'user' : 'assistant',
      content: index % 2 === 0 ? `Question ${index / 2 + 1}` : `Answer ${(index + 1) / 2}`,
      createdAt: Date.now() - (count - index) * 60_000,
    }),
  )
  last?.messages.unshift(...old)
  return last?.messages.length ?? 0
}

export const conversations: Capability = {
  meetingService: {
    'POST meeting-workspace/conversations'(call) {
      const { email } = signedIn(call)
      const { title, scope, responseMode, environment, deviceSn, client } = call.params
      if (!text(deviceSn)) throw new Refusal(1001, 'deviceSn is empty')
      const conversation: Conversation = {
        id: randomUUID(),
        owner: email,
        locale: text((client as { locale?: unknown } | undefined)?.locale),
        title: text(title),
        deviceSn: text(deviceSn),
        environment: text(environment),
        scopeSnapshot: scope as SessionScope,
        responseMode: text(responseMode),
        updatedAt: Date.now(),
        messages: [],
        attachments: new Map(),
      }
      call.state.workspace.conversations.set(conversation.id, conversation)
      return record(conversation)
    },
    'GET meeting-workspace/conversations': call => conversationsOf(call).map(record).reverse(),
    'GET meeting-workspace/conversations/current'(call) {
      const last = lastConversation(call)
      if (!last) throw new Refusal(CONVERSATION_GONE, 'No conversation yet')
      return record(last)
    },
    'GET meeting-workspace/conversations/:id': call => record(conversationOf(call)),
    'DELETE meeting-workspace/conversations/:id'(call) {
      const { id } = conversationOf(call)
      for (const run of call.state.workspace.runs.values()) if (run.conversation.id === id) run.stop.abort()
      call.state.workspace.conversations.delete(id)
      return null
    },
    'GET meeting-workspace/conversations/:id/messages': call =>
      page(conversationOf(call), Number(call.query.get('limit') ?? PAGE_SIZE), call.query.get('cursor')),
    'PUT meeting-workspace/conversations/:id/scope'(call) {
      const conversation = conversationOf(call)
      const messages = changeScope(conversation, call.params.scope as SessionScope)
      return { ...record(conversation), messages }
    },
  },
}
