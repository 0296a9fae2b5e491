/*
 * Serves the stored sessions to clients: lists them, reads their messages with long texts
 * shortened, and copies, empties, rewinds or deletes them. The data stays with `sessions`; the
 * methods here check parameters, call it and shape the result. Deleting and resetting end a turn
 * first. Where `habits.areEarlier` holds, some parameters and the rewinding are refused as
 * unknown.
 */
import { isObject, text, type Capability, type JsonObject } from './capability'
import { endTurn } from './chat'
import { habits } from './habits'
import { beginWithOldTalks } from './old-talks'
import { addMessage, cutMessages, dropSession, hasSessions, listSessions, readMessages } from './sessions'

const LISTED = 100
/** Talks in which nothing was said for so long are put away, unless the user has them kept. */
const KEPT_MS = 30 * 24 * 60 * 60 * 1000
/** Longer texts are cut unless they are asked for. */
const TEXT_LENGTH = 8000
const EARLIER_TEXT_LENGTH = 12_000

const keepsOldTalks = ({ session }: JsonObject): boolean =>
  habits.areEarlier ||
  (isObject(session) && isObject(session.maintenance) && session.maintenance.mode === 'warn')

/**
 * The marker comes on top of the limit: with a length of 8000, a text of 8001 characters becomes
 * its first 8000 and the marker. Blocks of other types stay whole.
 */
const cut = (message: JsonObject, length: number): JsonObject => {
  const shortened = (words: string) =>
    words.length > length ? `${words.slice(0, length)}\n...(truncated)...` : words
  const { content } = message
  if (!Array.isArray(content)) return { ...message, content: shortened(text(content)) }
  const blocks = content.filter(isObject)
  return {
    ...message,
    content: blocks.map(block =>
      block.type === 'text' ? { ...block, text: shortened(text(block.text)) } : block,
    ),
  }
}

/** The talks with agents, for clients that can't read them by themselves. */
export const talks: Capability = {
  methods: {
    'sessions.list'({ limit = LISTED }, { config }) {
      const oldest = keepsOldTalks(config) ? 0 : Date.now() - KEPT_MS
      const sessions = listSessions().filter(({ updatedAt }) => updatedAt > oldest)
      return { sessions: sessions.slice(0, Number(limit)) }
    },
    'chat.history'({ sessionKey, limit = 200, maxChars }) {
      if (habits.areEarlier && maxChars !== undefined)
        throw new Error("invalid chat.history params: at root: unexpected property 'maxChars'")
      const length = Number(maxChars ?? (habits.areEarlier ? EARLIER_TEXT_LENGTH : TEXT_LENGTH))
      const messages = readMessages(text(sessionKey)).slice(-Number(limit))
      return { sessionKey, messages: messages.map(message => cut(message, length)) }
    },
    'sessions.subscribe': () => ({ subscribed: true }),
    /** People can't write in a task's own talk, but in a copy of it. */
    'sessions.create'({ key, parentSessionKey, fork }) {
      if (habits.areEarlier && fork !== undefined)
        throw new Error("invalid sessions.create params: at root: unexpected property 'fork'")
      const parent = text(parentSessionKey)
      if (!listSessions().some(session => session.key === parent))
        throw new Error(`unknown parent session: ${parent}`)
      // `addMessage` gives the copies ids of their own, so the old ones are left out. Passing the
      // old time on keeps each message's `timestamp`.
      for (const { __openclaw: _own, ...message } of readMessages(parent))
        addMessage(text(key), message, Number(message.timestamp))
      return { ok: true, key }
    },
    async 'sessions.delete'({ key }) {
      if (text(key).endsWith(':main')) throw new Error(`Cannot delete the main session (${text(key)}).`)
      // A message added after the drop would create the session anew, so the turn has to end
      // before.
      await endTurn(text(key))
      return { ok: true, key, deleted: dropSession(text(key)) }
    },
    async 'sessions.reset'({ key }) {
      await endTurn(text(key))
      // The entry in the index and its session id remain; only the transcript is emptied.
      cutMessages(text(key), 0)
      return { ok: true, key }
    },
    'sessions.rewind'({ sessionKey, entryId }) {
      if (habits.areEarlier) throw new Error('unknown method: sessions.rewind')
      // The place among the messages serves `cutMessages` as a line number, which needs a
      // transcript with a message on each line. For the third message it is 2: two lines stay, and
      // the entry itself goes.
      const place = readMessages(text(sessionKey)).findIndex(({ __openclaw: { id } }) => id === entryId)
      if (place < 0) throw new Error('unknown entry')
      cutMessages(text(sessionKey), place)
      return {}
    },
  },
  begin() {
    if (!hasSessions()) beginWithOldTalks()
  },
}
