import { errorText } from '#contract/error-text'
import type { StagedFile } from '#contract/files'
import { apiRequest } from '../../base/host/api-request'
import { isReason } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { isRecord, listOf, text } from '../../base/read-record'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { isQuestion, readMessage, readMessages, type ChatMessage } from './chat-message'
import { isDeleted } from './deleted-talks'
import { agentIdFromSessionKey, isCronSessionKey, newSessionKey } from './session-keys'
import { readSessions, type ChatSession } from './session-list'
import { shownText } from './shown-text'

/** A talk shows at most so many messages. */
export const HISTORY_LENGTH = 200
/** Long enough to find a talk's first question, which gives the talk its name. */
const WHOLE_HISTORY_LENGTH = 1000
/** The gateway lists only the latest hundred talks unless it is asked for more. */
const LISTED_TALKS = 10_000
/** The most characters of a message that the gateway gives. Unless it is asked for them, it cuts texts after some pages. */
const MESSAGE_LENGTH = 500_000
const SEND_MS = 120_000
const ABORT_MS = 5000

type Answer = Record<string, unknown> | undefined

const ask = (method: string, params: object, timeoutMs?: number) =>
  useGatewayStore.getState().rpc<Answer>(method, params, timeoutMs)

export const askForSessions = async (): Promise<ChatSession[]> =>
  readSessions((await ask('sessions.list', { limit: LISTED_TALKS }))?.sessions).filter(
    session => !isDeleted(session),
  )

/**
 * Has the gateway tell when somebody talks with an agent through a messaging channel, until our connection to it ends. A
 * talk can be read without it.
 */
export async function askForNews(): Promise<void> {
  await ask('sessions.subscribe', {}).catch((error: unknown) =>
    console.warn('Failed to subscribe to sessions:', error),
  )
}

/** The gateway that doesn't let itself be asked for whole messages. */
let cuttingGateway: number | undefined

async function askForMessages(sessionKey: string): Promise<Answer> {
  const params = { sessionKey, limit: HISTORY_LENGTH }
  const { connectedAt = 0 } = useGatewayStore.getState().status
  if (connectedAt !== cuttingGateway)
    try {
      return await ask('chat.history', { ...params, maxChars: MESSAGE_LENGTH })
    } catch (error) {
      if (!errorText(error).includes('maxChars')) throw error
      cuttingGateway = connectedAt
    }
  return ask('chat.history', params)
}

export async function askForTalk(sessionKey: string): Promise<ChatMessage[]> {
  const asked = askForMessages(sessionKey)
  const answer = isCronSessionKey(sessionKey) ? await asked.catch(() => undefined) : await asked
  const messages = readMessages(answer?.messages)
  if (messages.length > 0 || !isCronSessionKey(sessionKey)) return messages
  // Scheduled tasks often leave no transcript. The service process then tells what it knows of the task's runs.
  const query = { sessionKey, limit: HISTORY_LENGTH }
  const known = await callRoute('GET /api/cron/session-history', { query })
  return readMessages(known.messages).map(message => ({ ...message, role: 'assistant' }))
}

/** Undefined when the service process doesn't tell it: a talk can be read without it. */
export const askForHomeFolder = () => apiRequest('app:getPath', 'home').catch(() => undefined)

/** What the user has said first in the talk (empty when nothing), and when something was said last (ms). */
export async function askForOutline(sessionKey: string): Promise<{ firstWords: string; lastAt?: number }> {
  const answer = await ask('chat.history', { sessionKey, limit: WHOLE_HISTORY_LENGTH })
  const messages = Array.isArray(answer?.messages) ? answer.messages : []
  // Hardly more than two messages are parsed, since there may be a thousand.
  const question = readMessage(messages.find(message => isQuestion(readMessage(message))))
  return {
    firstWords: question ? shownText(question) : '',
    lastAt: readMessage(messages.at(-1))?.timestamp,
  }
}

/** A file that goes with a message. */
export type Attachment = Omit<StagedFile, 'id'>

/**
 * Resolves with the id of the run that will bring the agent's answer. Most runtimes name the run by the message's `id`.
 */
export async function sendToAgent(
  sessionKey: string,
  id: string,
  message: string,
  files: readonly Attachment[],
): Promise<string | undefined> {
  const request = { sessionKey, deliver: false, idempotencyKey: id }
  if (files.length === 0) return text((await ask('chat.send', { ...request, message }, SEND_MS))?.runId)
  // The service process puts the pictures among the files into the message.
  const media = files.map(({ stagedPath, mimeType, fileName }) => ({
    filePath: stagedPath,
    mimeType,
    fileName,
  }))
  const { result } = await callRoute('POST /api/chat/send-with-media', {
    body: { ...request, message: message || 'Process the attached file(s).', media },
  })
  return isRecord(result) ? text(result.runId) : undefined
}

/**
 * Copies a scheduled task's talk into a talk of the user's own, and resolves with its key. Undefined when the user can write
 * in the task's talk itself: earlier runtimes know no copies, and there is none of a talk that the runtime hasn't.
 */
export async function copyTaskTalk(sessionKey: string): Promise<string | undefined> {
  const key = newSessionKey(agentIdFromSessionKey(sessionKey), Date.now())
  try {
    await ask('sessions.create', { key, parentSessionKey: sessionKey, fork: true })
    return key
  } catch (error) {
    if (!/property 'fork'|unknown parent/.test(errorText(error))) throw error
    return undefined
  }
}

/**
 * Takes a question back from the runtime's record, with all that came after it. Rejects unless the question with this `id`
 * is the last one, and nobody has answered it.
 */
export async function takeBack(sessionKey: string, id: string): Promise<void> {
  const answer = await ask('chat.history', { sessionKey, limit: HISTORY_LENGTH })
  const messages = listOf(value => (isRecord(value) ? value : undefined))(answer?.messages) ?? []
  const question = messages.findLast(({ role }) => role === 'user' || role === 'assistant')
  if (question?.idempotencyKey !== `${id}:user` || !isRecord(question.__openclaw))
    throw new Error('The question isn’t the last message')
  await ask('sessions.rewind', { sessionKey, entryId: question.__openclaw.id })
}

/** Stops the agent in this talk, also when it hasn't begun its answer yet. */
export const askToStop = (sessionKey: string) => ask('chat.abort', { sessionKey }, ABORT_MS)

export async function deleteStoredTalk(sessionKey: string): Promise<void> {
  // An agent that is still answering would write the deleted talk anew. So would a gateway that hangs: it reads the last
  // question only when it goes on.
  if (useGatewayStore.getState().status.state === 'running')
    await askToStop(sessionKey).catch((error: unknown) => {
      if (isReason(error, 'gatewaySilent')) throw error
    })
  try {
    await callRoute('POST /api/sessions/delete', { body: { sessionKey } })
  } catch (error) {
    if (!isReason(error, 'noTranscript')) throw error
    // A talk that was never stored has none either.
    const sessions = await askForSessions().catch(() => [])
    if (sessions.some(({ key }) => key === sessionKey)) throw error
  }
}
