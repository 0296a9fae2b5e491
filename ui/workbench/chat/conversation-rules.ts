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
import { isSame, lettersOf, mergeStored, withCallStatus, withoutLetters } from './stored-messages'
import { mergeToolStatuses, type ToolResult, type ToolStatus } from './tool-status'

/**
 * One talk with an agent, and the answer that is under way in it. `nextConversation` decides what an event changes,
 * without requests or clocks; `chat-store.ts` passes it the events and carries out its decisions.
 */

const t = getTranslator('chat')

/** Events may get lost: after so long without one, the runtime's own record is read. */
const FIRST_LOOK_MS = 3000
const LOOK_MS = 4000
/** The same once the answer has begun, which may well pause. */
const PAUSE_LOOK_MS = 15_000
const NO_RESPONSE_MS = 90_000
/** A timer that comes so much too late has slept with the computer, and so may have the answer. */
const ASLEEP_MS = 60_000

export interface Conversation {
  messages: readonly ChatMessage[]
  error: string
  /** An answer is under way. */
  sending: boolean
  /** The runtime's name for the run that brings the answer; empty while unknown. */
  activeRunId: string
  /** When the user sent the question that is being answered; 0 when somebody else asked. */
  lastUserMessageAt: number
  /** The agent's message that is still growing. */
  streamingMessage: ChatMessage | undefined
  /** The tools that the agent has called for the answer under way. */
  streamingTools: readonly ToolStatus[]
  /** A part of the answer is complete, and more will come. */
  pendingFinal: boolean
  /** Files that tools have found. The agent's next message shows them. */
  pendingToolImages: readonly AttachedFile[]
  /** A run that was stopped or interrupted: its late events don't bring the answer back. */
  endedRunId: string
  /** The question whose answer the gateway's end has broken off, and the error that tells so. */
  interrupted: Pick<Conversation, 'lastUserMessageAt' | 'error'> | undefined
  /** When to look into the runtime's record, and when to give the answer up (ms, on the same clock as `now`). */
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
  interrupted: undefined,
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
  /** A message that is sent again stands in the place of the first time, and of what the record has told of that. */
  | { is: 'sent'; message: ChatMessage }
  /** The talk is opened while an answer is under way in it. */
  | { is: 'awaited' }
  /** The gateway has taken the message that was sent at this time. */
  | { is: 'taken'; sentAt: number; runId: string }
  /** `mayAnswer`: the gateway only hasn't confirmed the message in time, and may still answer it. */
  | { is: 'refused'; sentAt: number; error: string; mayAnswer: boolean }
  | ({ is: 'told' } & ChatEvent)
  /** The run has ended, though its last message may still be on its way. */
  | { is: 'over'; runId: string }
  /** The runtime's own record, with its `last` message. `asked`: the messages shown when the record was asked for. */
  | {
      is: 'loaded'
      messages: readonly ChatMessage[]
      asked: readonly ChatMessage[]
      last: ChatMessage | undefined
    }
  | { is: 'stopped' }
  | { is: 'interrupted'; reason: string }
  /** Something else went wrong. An empty `error` takes the one before away. */
  | { is: 'failed'; error: string }
  /** A time of `due` may have come. */
  | { is: 'time' }

export interface Step {
  conversation: Conversation
  /** The runtime's own record may have more now, and is to be read. */
  reload?: boolean
}

const stay = (conversation: Conversation): Step => ({ conversation })
const reload = (conversation: Conversation): Step => ({ conversation, reload: true })

export const nextDeadline = ({ due }: Conversation): number => Math.min(...Object.values(due), Infinity)

export function nextConversation(before: Conversation, event: ConversationEvent, now: number): Step {
  switch (event.is) {
    case 'sent': {
      const place = before.messages.findIndex(({ key }) => key === event.message.key)
      const messages = [...before.messages.slice(0, place < 0 ? undefined : place), event.message]
      const due = { look: now + FIRST_LOOK_MS, giveUp: now + NO_RESPONSE_MS }
      const lastUserMessageAt = event.message.timestamp
      return stay({ ...ended(before), messages, sending: true, error: '', lastUserMessageAt, due })
    }
    case 'awaited':
      return stay(heard({ ...before, sending: true }, now))
    case 'taken':
      // The answer may have been stopped before the gateway confirmed the question.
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
      const messages = mergeStored(before.messages, event.messages, event.asked)
      const loaded = withRecorded(before, messages)
      if (before.sending && endsAsBefore(before, loaded, event.last)) return stay(loaded)
      if (before.sending && isAnswered(loaded, event.last)) return stay({ ...ended(loaded), error: '' })
      if (before.sending && !before.pendingFinal && hasSteps(loaded, event.last))
        return stay(heard({ ...loaded, pendingFinal: true }, now))
      const { interrupted } = before
      const isMended =
        interrupted?.error === before.error && isAnswered({ ...loaded, ...interrupted }, event.last)
      return stay(isMended ? { ...loaded, error: '' } : loaded)
    }
    case 'stopped': {
      const due = { look: now + FIRST_LOOK_MS }
      return stay({ ...ended(withPart(before)), endedRunId: before.activeRunId, due })
    }
    case 'interrupted': {
      const { sending, activeRunId, lastUserMessageAt } = before
      if (!sending) return stay(before)
      const error = event.reason
      const interrupted = lastUserMessageAt > 0 ? { lastUserMessageAt, error } : undefined
      return stay({ ...ended(withPart(before)), endedRunId: activeRunId, error, interrupted })
    }
    case 'failed':
      return stay({ ...before, error: event.error })
    case 'time':
      return onTime(before, now)
  }
}

type Refusal = Extract<ConversationEvent, { is: 'refused' }>

/** Once the answer has begun, the missing confirmation is no error any more. */
const unconfirmed = (before: Conversation, { sentAt, error }: Refusal): Conversation =>
  before.lastUserMessageAt === sentAt && !before.activeRunId ? { ...before, error } : before

/** The question never reached the agent. It leaves the talk and goes back to the composer. */
const refused = (before: Conversation, { sentAt, error }: Refusal): Conversation => ({
  ...(before.lastUserMessageAt === sentAt ? ended(before) : before),
  messages: before.messages.filter(({ unstored, timestamp }) => !unstored || timestamp !== sentAt),
  error,
})

/** The same talk without an answer under way. */
const ended = ({ messages, error, endedRunId, interrupted }: Conversation): Conversation => ({
  ...newConversation,
  messages,
  error,
  endedRunId,
  interrupted,
})

/**
 * What the agent has said since the last question in messages that are complete, as letters without blanks. With each event
 * the gateway tells all of it again.
 */
const lettersBefore = (messages: readonly ChatMessage[]) =>
  messages
    .slice(messages.findLastIndex(({ role }) => role === 'user') + 1)
    .map(message => (message.unstored ? '' : lettersOf(message)))
    .join('')

/** Takes over the merged messages. What was growing may be complete among them, as before a tool is used. */
function withRecorded(before: Conversation, messages: readonly ChatMessage[]): Conversation {
  const { streamingMessage: part } = before
  const letters = lettersBefore(messages).slice(lettersBefore(before.messages).length)
  const rest = part && withoutLetters(part, letters)
  if (!rest || rest === part) return { ...before, messages }
  const shown = new Set(before.messages.map(({ key }) => key))
  const isNew = (message: ChatMessage) => !shown.has(message.key) && lettersOf(message) !== ''
  const first = messages.find(message => message.role === 'assistant' && isNew(message))
  return {
    ...before,
    // The message that was growing stays the same one.
    messages: messages.map(message => (message === first ? { ...message, key: part.key } : message)),
    streamingMessage: lettersOf(rest) ? { ...rest, key: `${part.key}+` } : undefined,
  }
}

/** Keeps the beginning of a message whose rest may never come. */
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

const isAnswer = (message: ChatMessage) =>
  message.role !== 'toolResult' && toolCallsOf(message).length === 0 && hasVisibleContent(message)

/** Whether the event of a run is its last. */
export const endsRun = ({ state, message }: ChatEvent): boolean =>
  state === 'error' ||
  state === 'aborted' ||
  (state === 'final' && message !== undefined && isAnswer(message))

/** Whether the last message of the record came after the question. Without a time, it did if the record has the question. */
const isAfterQuestion = ({ messages, lastUserMessageAt }: Conversation, last: ChatMessage) =>
  last.timestamp
    ? last.timestamp >= lastUserMessageAt
    : !messages.some(
        ({ role, unstored, timestamp }) => role === 'user' && unstored && timestamp === lastUserMessageAt,
      )

/**
 * Whether the record still ends with the answer to another question: it was shown before, and isn't what the run under way
 * has begun to say. Once that run has told a message's end, it may also have ended without words.
 */
function endsAsBefore(before: Conversation, loaded: Conversation, last: ChatMessage | undefined): boolean {
  if (before.pendingFinal || !last || !isAnswer(last) || isHiddenMessage(last)) return false
  // A message that was shown before has kept its key.
  if (loaded.messages.some(({ key }) => key === last.key)) return false
  const part = withPart(before).messages.findLast(({ partOf }) => partOf === before.activeRunId)
  return !part || !isSame(part, last)
}

const isAnswered = (loaded: Conversation, last: ChatMessage | undefined) =>
  last?.role === 'assistant' && toolCallsOf(last).length === 0 && isAfterQuestion(loaded, last)

/** Whether the record ends with a step of the answer: a tool that was called, or what it has found. */
const hasSteps = (loaded: Conversation, last: ChatMessage | undefined) =>
  (last?.role === 'assistant' || last?.role === 'toolResult') && isAfterQuestion(loaded, last)

/** The states in which a message or a run ends: the runtime's own record has more then. */
const ENDS = ['final', 'error', 'aborted']

function onEvent(before: Conversation, event: ChatEvent, now: number): Step {
  const { state, runId, errorMessage } = event
  const message = event.message && withoutLetters(event.message, lettersBefore(before.messages))
  if (runId && before.activeRunId && runId !== before.activeRunId) return stay(before)
  // The answer may have been complete before the agent heard that it should stop.
  if (runId && runId === before.endedRunId) return { conversation: before, reload: ENDS.includes(state) }
  switch (state) {
    case 'started':
      return stay(heard(takenUp(before, runId), now))
    case 'final':
      // A run without words ends with an empty message, which may come after its end was told.
      if (!before.sending && !(message && saysSomething(message))) return reload(before)
      return onFinal(takenUp(before, runId), message, endsRun(event), now)
    case 'error':
      // The user can write at once. If the runtime goes on all the same, its next event brings the answer back.
      return reload({ ...ended(withPart(before)), error: errorMessage || t('errors.unknown') })
    case 'aborted':
      return reload(ended(withPart(before)))
    default:
      return stay(message ? heard(grown(takenUp(before, runId), message), now) : before)
  }
}

/**
 * Makes the run the answer under way. The user needn't have asked: somebody else may have, as through a messaging
 * channel, or an answer goes on after a failure.
 */
function takenUp(before: Conversation, runId: string): Conversation {
  if (!runId) return before
  if (before.sending) return { ...before, activeRunId: runId, error: '' }
  const messages = withoutPart(before.messages, runId)
  return { ...ended(before), messages, sending: true, activeRunId: runId, error: '' }
}

/** Puts off the next look into the record. Only an answer that hasn't begun is given up. */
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

const saysSomething = (message: ChatMessage) =>
  hasVisibleContent(message) || toolUpdatesFromMessage(message).length > 0

/** One message of the answer is complete. There are several when the agent uses tools. */
function onFinal(before: Conversation, message: ChatMessage | undefined, isLast: boolean, now: number): Step {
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
  const isNew = saysSomething(message) && !isHiddenMessage(message) && !isKnown(before, message)
  const next: Conversation = {
    ...before,
    messages: isNew ? [...before.messages, shown] : before.messages,
    streamingMessage: undefined,
    streamingTools,
    pendingToolImages: says ? [] : before.pendingToolImages,
  }
  return isLast ? reload(ended(next)) : stay(heard({ ...next, pendingFinal: next.sending }, now))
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
  if (giveUp < Infinity && nextDeadline(before) <= now - ASLEEP_MS)
    return reload({ ...before, due: { look: now + LOOK_MS, giveUp: now + NO_RESPONSE_MS } })
  if (giveUp <= now) return stay({ ...ended(before), error: t('errors.noResponse') })
  if (look > now) return stay(before)
  if (!before.sending) return reload({ ...before, due: {} })
  const pause = giveUp === Infinity ? PAUSE_LOOK_MS : LOOK_MS
  return reload({ ...before, due: { ...before.due, look: now + pause } })
}
