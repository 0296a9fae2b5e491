import type { StagedFile } from '#contract/files'
import { agentIdFromSessionKey, isMainSession, MAIN_SESSION, newSessionKey, openedAt } from './session-keys'
import { labelFrom, type ChatSession } from './session-list'

/**
 * Which talks there are, which one is open, and what the user has written in each. `nextTalks` decides; `chat-store.ts`
 * tells it what happens, and asks the gateway.
 */

/** A file that goes with the next message. It is first copied to where agents can read it. */
export interface StagedAttachment extends StagedFile {
  status: 'staging' | 'ready' | 'error'
  /** A path on this computer, or a file that was pasted or dropped. */
  source: string | File
  /** Why the file couldn't be copied. */
  error?: string
}

/** The message that the user is writing in a talk. */
export interface Draft {
  text: string
  attachments: readonly StagedAttachment[]
  /** The agent that gets the message, if not the talk's own. */
  targetAgentId: string | undefined
}

/** A message that was sent, as long as nobody knows whether the gateway has it. */
export interface SentMessage extends Pick<Draft, 'text' | 'attachments'> {
  id: string
  sessionKey: string
  /** Milliseconds. */
  sentAt: number
  /**
   * "waiting": the gateway gets the message in a moment. "late": it hasn't answered in time, and may still have the message.
   */
  state?: 'waiting' | 'late'
}

type ByTalk<T> = Readonly<Record<string, T>>

export interface Talks {
  /** What the gateway lists, and nothing else. */
  sessions: readonly ChatSession[]
  /** What the user has said first in a talk; empty when that is nothing. */
  sessionLabels: ByTalk<string>
  /** When something was last said in a talk (ms). */
  sessionLastActivity: ByTalk<number>
  /** The talks in which an answer is under way. Each has the mark of the gateway that is to give it. */
  awaitedFrom: ByTalk<number>
  /** When the last answer in a talk has ended (ms). */
  answeredAt: ByTalk<number>
  currentSessionKey: string
  /**
   * False until the user does something in a talk or the gateway's first list opens one. From then on only the user
   * changes which talk is open.
   */
  isChosen: boolean
  drafts: ByTalk<Draft>
  sentMessages: readonly SentMessage[]
}

export const noTalks: Talks = {
  sessions: [],
  sessionLabels: {},
  sessionLastActivity: {},
  awaitedFrom: {},
  answeredAt: {},
  currentSessionKey: MAIN_SESSION,
  isChosen: false,
  drafts: {},
  sentMessages: [],
}

export type TalksEvent =
  | { is: 'opened'; key: string }
  | { is: 'newAsked'; now: number }
  | { is: 'written'; key: string; changes: Partial<Draft> }
  /** The user picks a suggestion, which becomes a part of the message in the open talk. */
  | { is: 'prompted'; prompt: string }
  /** A file has been copied, or couldn't be. By now another talk may be open. */
  | { is: 'fileChanged'; id: string; changes: Partial<StagedAttachment> }
  /** What was written in the talk `from` is on its way, perhaps to another agent's talk, which opens. */
  | { is: 'sent'; from: string; message: SentMessage }
  | { is: 'sentAgain'; message: SentMessage }
  /** The gateway gets a message that was waiting, perhaps in another talk, which opens in the place of the first. */
  | { is: 'passedOn'; message: SentMessage }
  /** "taken": the gateway has the message. "late": it may have it. "refused": it hasn't. */
  | { is: 'taken' | 'late' | 'refused'; id: string }
  /** An answer in a talk is under way. */
  | { is: 'awaited'; key: string; from: number }
  /** It has ended, however it did. */
  | { is: 'answered'; key: string; at: number }
  /** Gateways were lost, and their answers with them: all but those of the `present` one, if there is one. */
  | { is: 'cutOff'; present?: number; at: number }
  /** The gateway's list, and when it was asked for. */
  | { is: 'listed'; sessions: readonly ChatSession[]; askedAt: number }
  /** The talk's record tells what was said first, and when something was said last. */
  | { is: 'read'; key: string; firstWords?: string; lastAt?: number }
  | { is: 'deleted'; key: string }
  | { is: 'agentDeleted'; agentId: string }

const emptyDraft: Draft = { text: '', attachments: [], targetAgentId: undefined }
const isWritten = ({ text, attachments }: Draft) => text.trim() !== '' || attachments.length > 0

export const draftIn = ({ drafts }: Pick<Talks, 'drafts'>, key: string): Draft => drafts[key] ?? emptyDraft
export const openDraft = (talks: Talks): Draft => draftIn(talks, talks.currentSessionKey)

/** What would be written in the talks if the gateway had none of the messages that are on their way. */
export const unconfirmedDrafts = (talks: Talks): ByTalk<Draft> =>
  talks.sentMessages.toReversed().reduce((rest, { id }) => nextTalks(rest, { is: 'refused', id }), talks)
    .drafts

const isListed = ({ sessions }: Talks, key: string) => sessions.some(session => session.key === key)

/** Whether the talk was begun here, and nothing was said in it yet. */
export const isNew = (talks: Talks, key: string): boolean =>
  openedAt(key) > 0 &&
  !isListed(talks, key) &&
  !talks.sessionLastActivity[key] &&
  !talks.sessionLabels[key] &&
  !talks.sentMessages.some(({ sessionKey }) => sessionKey === key)

/** The talks that the gateway doesn't list (yet): the open one, and those in which something was written or said. */
export function unlistedTalks(talks: Talks): string[] {
  const { sessions, currentSessionKey: open, drafts, sentMessages, sessionLastActivity } = talks
  const listed = new Set(sessions.map(({ key }) => key))
  const keys = new Set([
    // An agent's main talk always exists, and is listed only once something was said in it.
    ...(isMainSession(open) ? [] : [open]),
    ...Object.keys(drafts).filter(key => isWritten(draftIn(talks, key))),
    ...sentMessages.map(({ sessionKey }) => sessionKey),
    ...Object.keys(sessionLastActivity),
  ])
  return [...keys].filter(key => !listed.has(key))
}

/** What the user has said first in the talk, or is about to say. Undefined while that is being looked up. */
export function firstWords(talks: Talks, key: string): string | undefined {
  const { sessionLabels, sentMessages, currentSessionKey } = talks
  // An agent's main talk goes on for ever, whatever it began with.
  if (isMainSession(key)) return ''
  const known = sessionLabels[key]
  if (known || isListed(talks, key)) return known
  const sent = sentMessages.find(({ sessionKey }) => sessionKey === key)
  // The open talk's name doesn't change with every letter that is written.
  const written = key === currentSessionKey ? '' : draftIn(talks, key).text
  return labelFrom(sent?.text ?? written)
}

export function nextTalks(talks: Talks, event: TalksEvent): Talks {
  const { currentSessionKey: open, sentMessages } = talks
  switch (event.is) {
    case 'opened':
      return { ...talks, currentSessionKey: event.key, isChosen: true }
    case 'newAsked': {
      if (isNew(talks, open) && !talks.drafts[open]) return talks
      const key = newSessionKey(agentIdFromSessionKey(open), event.now)
      return { ...talks, currentSessionKey: key, isChosen: true }
    }
    case 'written':
      return { ...withDraft(talks, event.key, event.changes), isChosen: true }
    case 'prompted': {
      const { text } = openDraft(talks)
      if (text.includes(event.prompt)) return talks
      const changes = { text: [text.trimEnd(), event.prompt].filter(Boolean).join('\n\n') }
      return nextTalks(talks, { is: 'written', key: open, changes })
    }
    case 'fileChanged': {
      const { id, changes } = event
      const filesIn = (key: string) => draftIn(talks, key).attachments
      const key = Object.keys(talks.drafts).find(name => filesIn(name).some(file => file.id === id))
      if (!key) return talks
      const attachments = filesIn(key).map(file => (file.id === id ? { ...file, ...changes } : file))
      return withDraft(talks, key, { attachments })
    }
    case 'sent': {
      const written = withDraft(talks, event.from, emptyDraft)
      return {
        ...written,
        sentMessages: [...sentMessages, event.message],
        currentSessionKey: event.message.sessionKey,
        isChosen: true,
      }
    }
    case 'sentAgain':
      return { ...talks, sentMessages: [...sentMessages, event.message] }
    case 'passedOn': {
      const { message } = event
      const from = sentMessages.find(({ id }) => id === message.id)?.sessionKey
      const placeOf = (key: string) => (key === from ? message.sessionKey : key)
      return {
        ...talks,
        sentMessages: sentMessages.map(one => (one.id === message.id ? message : one)),
        awaitedFrom: Object.fromEntries(
          Object.entries(talks.awaitedFrom).map(([key, gateway]) => [placeOf(key), gateway]),
        ),
        currentSessionKey: placeOf(open),
      }
    }
    case 'taken':
    case 'late':
    case 'refused': {
      const message = sentMessages.find(({ id }) => id === event.id)
      return message ? afterAnswer(talks, message, event.is) : talks
    }
    case 'awaited':
      return { ...talks, awaitedFrom: { ...talks.awaitedFrom, [event.key]: event.from } }
    case 'answered':
      return {
        ...talks,
        awaitedFrom: without(talks.awaitedFrom, event.key),
        answeredAt: { ...talks.answeredAt, [event.key]: event.at },
      }
    case 'cutOff':
      return Object.entries(talks.awaitedFrom)
        .filter(([, gateway]) => gateway !== event.present)
        .reduce((rest, [key]) => nextTalks(rest, { is: 'answered', key, at: event.at }), talks)
    case 'listed': {
      const { sessions, askedAt } = event
      // The gateway may list a talk only once its first answer is complete.
      const kept = Object.entries(talks.sessionLastActivity).filter(
        ([key]) => key in talks.awaitedFrom || (talks.answeredAt[key] ?? 0) > askedAt,
      )
      const isKept = talks.isChosen || isListed({ ...talks, sessions }, open)
      return {
        ...talks,
        sessions,
        sessionLastActivity: Object.fromEntries([
          ...kept,
          ...sessions.map(({ key, updatedAt = 0 }) => [
            key,
            Math.max(updatedAt, talks.sessionLastActivity[key] ?? 0),
          ]),
        ]),
        currentSessionKey: isKept ? open : (sessions[0]?.key ?? open),
        isChosen: true,
      }
    }
    case 'read':
      return withNews(talks, event.key, event.firstWords, event.lastAt)
    case 'deleted':
      return withoutTalk(talks, event.key)
    case 'agentDeleted': {
      const isGone = (key: string) => agentIdFromSessionKey(key) === event.agentId
      const keys = [open, ...talks.sessions.map(({ key }) => key), ...unlistedTalks(talks)]
      const left = keys.filter(isGone).reduce((rest, key) => withoutTalk(rest, key), talks)
      return isGone(open) ? withWordsBefore(left, left.currentSessionKey, openDraft(talks)) : left
    }
  }
}

const without = <T>(record: ByTalk<T>, key: string): ByTalk<T> =>
  Object.fromEntries(Object.entries(record).filter(([name]) => name !== key))

function withDraft(talks: Talks, key: string, changes: Partial<Draft>): Talks {
  const draft = { ...draftIn(talks, key), ...changes }
  const isEmpty = draft.text === '' && draft.attachments.length === 0 && !draft.targetAgentId
  return {
    ...talks,
    drafts: isEmpty ? without(talks.drafts, key) : { ...talks.drafts, [key]: draft },
  }
}

function withNews(talks: Talks, key: string, words?: string, lastAt = 0): Talks {
  const { sessionLabels, sessionLastActivity } = talks
  const isNewer = lastAt > (sessionLastActivity[key] ?? 0)
  return {
    ...talks,
    sessionLabels:
      words === undefined || isMainSession(key)
        ? sessionLabels
        : { ...sessionLabels, [key]: labelFrom(words) },
    sessionLastActivity: isNewer ? { ...sessionLastActivity, [key]: lastAt } : sessionLastActivity,
  }
}

function afterAnswer(talks: Talks, message: SentMessage, answer: 'taken' | 'late' | 'refused'): Talks {
  const { sessionKey: key, text, sentAt } = message
  if (answer === 'late') {
    const late: SentMessage = { ...message, state: 'late' }
    return { ...talks, sentMessages: talks.sentMessages.map(one => (one === message ? late : one)) }
  }
  const rest = { ...talks, sentMessages: talks.sentMessages.filter(one => one !== message) }
  if (answer === 'taken') {
    const isFirst = !isListed(talks, key) && !talks.sessionLabels[key]
    return withNews(rest, key, isFirst ? text : undefined, sentAt)
  }
  return withWordsBefore(rest, key, message)
}

/** Puts a message before what the user has written in the talk. */
function withWordsBefore(talks: Talks, key: string, { text, attachments }: Omit<Draft, 'targetAgentId'>) {
  const draft = draftIn(talks, key)
  return withDraft(talks, key, {
    text: [text, draft.text].filter(Boolean).join('\n'),
    attachments: [...attachments, ...draft.attachments],
  })
}

function withoutTalk(talks: Talks, key: string): Talks {
  const left: Talks = {
    ...talks,
    sessions: talks.sessions.filter(session => session.key !== key),
    sessionLabels: without(talks.sessionLabels, key),
    sessionLastActivity: without(talks.sessionLastActivity, key),
    awaitedFrom: without(talks.awaitedFrom, key),
    answeredAt: without(talks.answeredAt, key),
    drafts: without(talks.drafts, key),
    sentMessages: talks.sentMessages.filter(({ sessionKey }) => sessionKey !== key),
  }
  if (talks.currentSessionKey !== key) return left
  const [unlisted = MAIN_SESSION] = unlistedTalks({ ...left, currentSessionKey: MAIN_SESSION })
  return { ...left, currentSessionKey: left.sessions[0]?.key ?? unlisted }
}
