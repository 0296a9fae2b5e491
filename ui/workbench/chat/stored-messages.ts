import { isHiddenMessage, messageText, toolCallsOf, type ChatMessage } from './chat-message'
import { attachFiles } from './message-files'
import { withKnownPreviews } from './previews'
import { shownText, thinkingOf } from './shown-text'

/** The runtime's time of a question may differ by so much from the time at which the page sent it. */
const SAME_MOMENT_MS = 5000

/**
 * The runtime's own record of a talk as people read it. Tools' answers are no messages of their own here: the calls show
 * how they ended, and the agent's next message shows the files that they found.
 * `home` is the user's home folder.
 */
export const readableMessages = (stored: readonly ChatMessage[], home?: string): ChatMessage[] =>
  withKnownPreviews(
    withoutRepetitions(withCallStatus(attachFiles(stored, home), stored)).filter(
      message => message.role !== 'toolResult' && !isHiddenMessage(message) && !isOfRuntime(message),
    ),
  )

/** Whether the runtime alone speaks in the user's name, as when it wakes the agent to look around. */
const isOfRuntime = (message: ChatMessage) =>
  message.role === 'user' &&
  !message._attachedFiles?.length &&
  message.content.every(({ type }) => type === 'text') &&
  shownText(message) === ''

/** Takes out of the gateway's copies of stopped answers what the agent's own messages hold. */
const withoutRepetitions = (messages: readonly ChatMessage[]): readonly ChatMessage[] =>
  messages.flatMap((message, place) => {
    if (message.stopped !== 'copy') return [message]
    // The copy may stand before the question.
    const next = messages.slice(place + 1).find(({ role }) => role === 'assistant')
    if (next?.stopped === 'record') return []
    const question = messages.slice(0, place).findLastIndex(({ role }) => role === 'user')
    const own = messages.slice(question + 1, place).filter(({ role }) => role === 'assistant')
    const text = own.map(shownText).reduce(withoutParagraphs, shownText(message))
    return text ? [{ ...message, content: [{ type: 'text', text }] }] : []
  })

const withoutParagraphs = (text: string, said: string): string =>
  `${text}\n\n`.startsWith(`${said}\n\n`) ? text.slice(said.length).trimStart() : text

/** The message without these letters at its beginning, or without all of its text if they go on with it. */
export function withoutLetters(message: ChatMessage, letters: string): ChatMessage {
  const text = messageText(message.content)
  let place = 0
  for (let letter = 0; letter < letters.length && place < text.length; place++) {
    if (text[place] === letters[letter]) letter++
    else if (/\S/.test(text[place] ?? '')) return message
  }
  if (place === 0) return message
  const others = message.content.filter(({ type }) => type !== 'text')
  return { ...message, content: [...others, { type: 'text', text: text.slice(place).trimStart() }] }
}

/** Marks the tool calls that `results` answer with how they ended. Messages without such a call stay the same objects. */
export function withCallStatus(
  messages: readonly ChatMessage[],
  results: readonly ChatMessage[],
): readonly ChatMessage[] {
  const statuses = new Map(
    results.flatMap(({ toolResult }) =>
      toolResult ? [[toolResult.id, toolResult.status ?? 'completed'] as const] : [],
    ),
  )
  if (statuses.size === 0) return messages
  return messages.map(message =>
    toolCallsOf(message).some(({ id }) => statuses.has(id))
      ? {
          ...message,
          content: message.content.map(block =>
            block.type === 'toolCall' ? { ...block, status: statuses.get(block.id) ?? block.status } : block,
          ),
        }
      : message,
  )
}

/**
 * Takes over the runtime's own record. Messages that are shown already stay the same objects, so that they aren't drawn
 * anew. Messages that the record can't have stay, too: those that may never be stored, what was answered to them, and those
 * that came after the record was asked for, when `asked` were shown.
 */
export function mergeStored(
  shown: readonly ChatMessage[],
  stored: readonly ChatMessage[],
  asked: readonly ChatMessage[],
): readonly ChatMessage[] {
  const found = new Set<ChatMessage>()
  /** The last place among the shown messages at which one was found. */
  let lastPlace = -1
  const isFirstRecord = shown.every(({ unstored }) => unstored)
  const merged = stored.map(message => {
    // The runtime may store a question later, after another answer. Times tell it from earlier ones with the same words, or
    // else that those are shown already. In the first record only the questions behind them tell, which were asked later.
    const isEarlier = (one: ChatMessage) =>
      message.timestamp
        ? message.timestamp < one.timestamp - SAME_MOMENT_MS
        : isFirstRecord && questionsAfter(message, stored) > questionsAfter(one, shown)
    // The record of a long talk loses its beginning. What went with it isn't what was said again.
    const isGone = (one: ChatMessage) => !one.unstored && shown.indexOf(one) < lastPlace
    const known = shown.find(
      one =>
        !found.has(one) && isSame(one, message) && !isGone(one) && !(one.role === 'user' && isEarlier(one)),
    )
    if (!known) return message
    found.add(known)
    lastPlace = Math.max(lastPlace, shown.indexOf(known))
    return isUnchanged(known, message) ? known : { ...message, key: known.key }
  })
  const askedKeys = new Set(asked.map(({ key }) => key))
  /** A message without a time stays behind these. */
  const keysBefore = new Set<string>()
  let isQuestionStored = true
  for (const message of shown) {
    if (message.role === 'user') isQuestionStored = found.has(message) || !message.unstored
    if (!found.has(message) && (message.unstored || !isQuestionStored || !askedKeys.has(message.key))) {
      const place = merged.findLastIndex(({ key, timestamp }) =>
        message.timestamp ? timestamp <= message.timestamp : keysBefore.size === 0 || keysBefore.has(key),
      )
      merged.splice(place + 1, 0, message)
    }
    keysBefore.add(message.key)
  }
  return merged
}

const questionsAfter = (message: ChatMessage, messages: readonly ChatMessage[]) =>
  messages.slice(messages.indexOf(message) + 1).filter(({ role }) => role === 'user').length

/** Whether a message of the record is the one that is shown, or goes on where it broke off. */
export function isSame(shown: ChatMessage, stored: ChatMessage): boolean {
  if (shown.role !== stored.role) return false
  if (shown.id && shown.id === stored.id) return true
  const [text, storedText] = [lettersOf(shown), lettersOf(stored)]
  // The runtime may put words around a question.
  if (shown.role === 'user') return storedText.includes(text) || hasFilesOf(shown, stored)
  // It may also say before the part why the answer broke off.
  if (shown.partOf) return text !== '' && (storedText.includes(text) || text.startsWith(storedText))
  return text === storedText && describeCalls(shown) === describeCalls(stored)
}

/** The runtime may store a text with other blanks. */
export const lettersOf = (message: ChatMessage) => shownText(message).replace(/\s/g, '')

const hasFilesOf = (shown: ChatMessage, { _attachedFiles: stored = [] }: ChatMessage) =>
  stored.some(file => shown._attachedFiles?.some(({ filePath }) => filePath === file.filePath))

const describeCalls = (message: ChatMessage) =>
  toolCallsOf(message)
    .map(({ id }) => id)
    .join()

/** Whether the message looks the same, and needn't be drawn anew. */
const isUnchanged = (shown: ChatMessage, stored: ChatMessage) =>
  !shown.unstored && describe(shown) === describe(stored)

const describe = (message: ChatMessage) =>
  JSON.stringify([
    messageText(message.content),
    thinkingOf(message),
    toolCallsOf(message).map(({ status }) => status),
    message._attachedFiles?.map(({ filePath, fileSize, preview }) => [filePath, fileSize, preview?.length]),
  ])
