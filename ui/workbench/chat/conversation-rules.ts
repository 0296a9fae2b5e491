import { getTranslator } from '../../base/i18n/i18n'
import {
  hasVisibleContent,
  isHiddenMessage,
  messageText,
  toolCallsOf,
  type AttachedFile,
  type ChatMessage,
} from './chat-message'
import { filesOfResult, pathOf } from './message-files'
import { mergeStored, withCallStatus } from './stored-messages'
import { mergeToolStatuses, type ToolResult, type ToolStatus } from './tool-status'

/**
 * One talk with an agent, and the answer that is under way in it. `nextConversation` decides; it knows neither requests
 * nor clocks. `chat-store.ts` tells it what happens and carries out what it answers.
 */

const t = getTranslator('chat')

/** Events may get lost: whoever hears nothing looks into the runtime's own record. */
const FIRST_LOOK_MS = 3000
const LOOK_MS = 4000
/** An answer that has begun may well pause. */
const PAUSE_LOOK_MS = 15_000
const NO_RESPONSE_MS = 90_000

export interface Conversation {
  messages: readonly ChatMessage[]
  error: string
  /** An answer is under way. */
  sending: boolean
  /** The runtime's name for it; empty while unknown. */
  activeRunId: string
  /** When the user asked for it; 0 when somebody else did. */
  lastUserMessageAt: number
  /** The message that grows. */
  streamingMessage: ChatMessage | undefined
  /** The tools of this answer. */
  streamingTools: readonly ToolStatus[]
  /** A part of the answer is complete, and more will come. */
  pendingFinal: boolean
  /** What tools have found for the next message. */
  pendingToolImages: readonly AttachedFile[]
  /** What still comes of this run isn't taken up again. */
  endedRunId: string
  /** What happens by itself, and when (ms, on the same clock as `now`). */
  due: { look?: number; giveUp?: number }
}

export const newConversation: Conversation = {
  messages: [],
  error: '',
  sending: false,
  activeRunId: '',
  lastUserMessageAt: 0,
  streamingMessage: undefined,
  streamingTools: [],
  pendingFinal: false,
  pendingToolImages: [],
  endedRunId: '',
  due: {},
}

/** What the gateway tells of a run. */
export interface ChatEvent {
  state: string
  runId: string
  message?: ChatMessage
  errorMessage?: string
}

export type ConversationEvent =
  | { is: 'sent'; message: ChatMessage }
  /** The gateway has taken the message that was sent at this time. */
  | { is: 'taken'; sentAt: number; runId: string }
  /** `mayAnswer`: the gateway only hasn't said in time that it has taken it. */
  | { is: 'refused'; sentAt: number; error: string; mayAnswer: boolean }
  | ({ is: 'told' } & ChatEvent)
  /** Nothing more will be done, though the last event may still be on its way. */
  | { is: 'over'; runId: string }
  /** The runtime's own record. `asked` is what was shown when it was asked for, `last` how the record ends. */
  | {
      is: 'loaded'
      messages: readonly ChatMessage[]
      asked: readonly ChatMessage[]
      last: ChatMessage | undefined
    }
  | { is: 'stopped' }
  | { is: 'interrupted'; reason: string }
  /** Something else went wrong; empty: the user has read it. */
  | { is: 'failed'; error: string }
  /** What is due may have come. */
  | { is: 'time' }

export interface Step {
  conversation: Conversation
  /** The runtime's own record may say more now. */
  reload?: boolean
}

const stay = (conversation: Conversation): Step => ({ conversation })
const reload = (conversation: Conversation): Step => ({ conversation, reload: true })

export const nextDeadline = ({ due }: Conversation): number => Math.min(...Object.values(due), Infinity)

export function nextConversation(before: Conversation, event: ConversationEvent, now: number): Step {
  switch (event.is) {
    case 'sent': {
      const messages = [...before.messages, event.message]
      const due = { look: now + FIRST_LOOK_MS, giveUp: now + NO_RESPONSE_MS }
      const lastUserMessageAt = event.message.timestamp
      return stay({ ...ended(before), messages, sending: true, error: '', lastUserMessageAt, due })
    }
    case 'taken':
      // It may have been stopped meanwhile.
      if (!before.sending) return stay({ ...before, endedRunId: event.runId })
      return stay(
        before.lastUserMessageAt === event.sentAt ? { ...before, activeRunId: event.runId } : before,
      )
    case 'refused':
      return stay(event.mayAnswer ? unconfirmed(before, event) : refused(before, event))
    case 'told':
      return onEvent(before, event, now)
    case 'over':
      if (!before.sending || (event.runId && event.runId !== before.activeRunId)) return reload(before)
      return reload(ended(withPart(before)))
    case 'loaded': {
      const loaded = { ...before, messages: mergeStored(before.messages, event.messages, event.asked) }
      if (!before.sending || !isAnswered(before, event.last)) return stay(loaded)
      return stay({ ...ended(loaded), error: '' })
    }
    case 'stopped': {
      const due = { look: now + FIRST_LOOK_MS }
      return stay({ ...ended(withPart(before)), endedRunId: before.activeRunId, due })
    }
    case 'interrupted':
      if (!before.sending) return stay(before)
      return stay({ ...ended(withPart(before)), endedRunId: before.activeRunId, error: event.reason })
    case 'failed':
      return stay({ ...before, error: event.error })
    case 'time':
      return onTime(before, now)
  }
}

type Refusal = Extract<ConversationEvent, { is: 'refused' }>

/** An answer that has begun says by itself that the question was taken. */
const unconfirmed = (before: Conversation, { sentAt, error }: Refusal): Conversation =>
  before.lastUserMessageAt === sentAt && !before.activeRunId ? { ...before, error } : before

/** The question was never asked: the user has it in hand again. */
const refused = (before: Conversation, { sentAt, error }: Refusal): Conversation => ({
  ...(before.lastUserMessageAt === sentAt ? ended(before) : before),
  messages: before.messages.filter(({ unstored, timestamp }) => !unstored || timestamp !== sentAt),
  error,
})

/** No answer is under way any more. */
const ended = ({ messages, error, endedRunId }: Conversation): Conversation => ({
  ...newConversation,
  messages,
  error,
  endedRunId,
})

/** Keeps what has been read so far of a message that may never be complete. */
function withPart(before: Conversation): Conversation {
  const { streamingMessage: part, activeRunId: partOf, messages } = before
  if (!part || !hasVisibleContent(part)) return before
  return {
    ...before,
    messages: [...messages, { ...part, unstored: true, partOf }],
    streamingMessage: undefined,
  }
}

const withoutPart = (messages: readonly ChatMessage[], runId: string) =>
  messages.some(({ partOf }) => partOf === runId)
    ? messages.filter(({ partOf }) => partOf !== runId)
    : messages

const isAnswer = (message: ChatMessage) => toolCallsOf(message).length === 0 && hasVisibleContent(message)

const isAnswered = ({ lastUserMessageAt }: Conversation, last: ChatMessage | undefined) =>
  last?.role === 'assistant' && toolCallsOf(last).length === 0 && last.timestamp >= lastUserMessageAt

/** After these the runtime's own record has more. */
const ENDS = ['final', 'error', 'aborted']

function onEvent(before: Conversation, event: ChatEvent, now: number): Step {
  const { state, runId, message, errorMessage } = event
  if (runId && before.activeRunId && runId !== before.activeRunId) return stay(before)
  // It may have been complete before anybody heard that it should stop.
  if (runId && runId === before.endedRunId) return { conversation: before, reload: ENDS.includes(state) }
  switch (state) {
    case 'started':
      return stay(heard(takenUp(before, runId), now))
    case 'final':
      return onFinal(takenUp(before, runId), message, now)
    case 'error':
      // The composer is free at once. Should the runtime find another way, the next event takes the answer up again.
      return reload({ ...ended(withPart(before)), error: errorMessage || t('errors.unknown') })
    case 'aborted':
      return reload(ended(withPart(before)))
    default:
      return stay(message ? heard(grown(takenUp(before, runId), message), now) : before)
  }
}

/** Somebody else may have asked the agent, as through a messaging channel; or an answer goes on after a failure. */
function takenUp(before: Conversation, runId: string): Conversation {
  if (!runId) return before
  if (before.sending) return { ...before, activeRunId: runId, error: '' }
  const messages = withoutPart(before.messages, runId)
  return { ...ended(before), messages, sending: true, activeRunId: runId, error: '' }
}

/** Only an answer that hasn't begun is given up. */
function heard(conversation: Conversation, now: number): Conversation {
  if (!conversation.sending) return conversation
  const hasBegun = conversation.pendingFinal || conversation.streamingMessage !== undefined
  const due = hasBegun ? { look: now + PAUSE_LOOK_MS } : { look: now + LOOK_MS, giveUp: now + NO_RESPONSE_MS }
  return { ...conversation, due }
}

function grown(before: Conversation, message: ChatMessage): Conversation {
  if (!before.sending) return before
  const streamingTools = mergeToolStatuses(before.streamingTools, toolUpdatesFromMessage(message), 'running')
  if (message.role === 'toolResult') return { ...before, streamingTools }
  const { key } = before.streamingMessage ?? message
  return { ...before, streamingTools, streamingMessage: { ...message, key } }
}

function toolUpdatesFromMessage({ content, toolResult }: ChatMessage): ToolResult[] {
  const updates = content.flatMap((block): ToolResult[] => {
    if (block.type === 'toolCall') return [{ id: block.id, name: block.name, status: 'running' }]
    return block.type === 'toolResult' ? [block.result] : []
  })
  return toolResult ? [toolResult, ...updates] : updates
}

/** One message of the answer is complete. There are several when the agent uses tools. */
function onFinal(before: Conversation, message: ChatMessage | undefined, now: number): Step {
  if (!message) return reload(heard({ ...withPart(before), pendingFinal: true }, now))
  const streamingTools = mergeToolStatuses(
    before.streamingTools,
    toolUpdatesFromMessage(message),
    'completed',
  )
  if (message.role === 'toolResult')
    return stay(heard({ ...withToolResult(before, message), streamingTools }, now))

  const says = messageText(message.content).trim() !== ''
  const files = says ? before.pendingToolImages : []
  const shown: ChatMessage = {
    ...message,
    key: before.streamingMessage?.key ?? message.key,
    ...(files.length > 0 && { _attachedFiles: [...files] }),
  }
  const isNew = message.content.length > 0 && !isHiddenMessage(message) && !isKnown(before, message)
  const next: Conversation = {
    ...before,
    messages: isNew ? [...before.messages, shown] : before.messages,
    streamingMessage: undefined,
    streamingTools,
    pendingToolImages: says ? [] : before.pendingToolImages,
  }
  return isAnswer(message) ? reload(ended(next)) : stay(heard({ ...next, pendingFinal: next.sending }, now))
}

const isKnown = ({ messages }: Conversation, { id }: ChatMessage) =>
  id !== undefined && messages.some(message => message.id === id)

function withToolResult(before: Conversation, result: ChatMessage): Conversation {
  const { streamingMessage, pendingToolImages } = before
  const messages = streamingMessage ? [...before.messages, streamingMessage] : before.messages
  const call = messages.flatMap(toolCallsOf).findLast(({ id }) => id === result.toolResult?.id)
  return {
    ...before,
    messages: withCallStatus(messages, [result]),
    streamingMessage: undefined,
    pendingFinal: before.sending,
    pendingToolImages: [...pendingToolImages, ...filesOfResult(result, pathOf(call?.input))],
  }
}

function onTime(before: Conversation, now: number): Step {
  const { look = Infinity, giveUp = Infinity } = before.due
  if (giveUp <= now) return stay({ ...ended(before), error: t('errors.noResponse') })
  if (look > now) return stay(before)
  if (!before.sending) return reload({ ...before, due: {} })
  const pause = giveUp === Infinity ? PAUSE_LOOK_MS : LOOK_MS
  return reload({ ...before, due: { ...before.due, look: now + pause } })
}
