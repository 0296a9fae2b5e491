import { isMainSession } from './session-keys'
import { fullKeyOf, type ChatSession } from './session-list'

/** All talks, with their names and the times of their last messages by the talks' keys. */
interface KnownSessions {
  sessions: readonly ChatSession[]
  sessionLabels: Readonly<Record<string, string>>
  /** Milliseconds. */
  sessionLastActivity: Readonly<Record<string, number>>
}

export const noSessions: KnownSessions = { sessions: [], sessionLabels: {}, sessionLastActivity: {} }

const isIn = (sessions: readonly ChatSession[], key: string) => sessions.some(session => session.key === key)

const without = <T>(record: Readonly<Record<string, T>>, key: string): Record<string, T> =>
  Object.fromEntries(Object.entries(record).filter(([name]) => name !== key))

export const withoutSession = (known: KnownSessions, key: string): KnownSessions => ({
  sessions: known.sessions.filter(session => session.key !== key),
  ...withoutNews(known, key),
})

/** Forgets what is known of a talk. The talk stays in the list, as one in which nothing was said. */
export const withoutNews = ({ sessionLabels, sessionLastActivity }: KnownSessions, key: string) => ({
  sessionLabels: without(sessionLabels, key),
  sessionLastActivity: without(sessionLastActivity, key),
})

export const withSession = (
  { sessions, sessionLabels, sessionLastActivity }: KnownSessions,
  key: string,
): KnownSessions => ({
  sessions: isIn(sessions, key) ? sessions : [...sessions, { key }],
  sessionLabels,
  sessionLastActivity,
})

/** Whether nothing was ever said in the talk, as far as the list knows. */
export const isNew = ({ sessionLabels, sessionLastActivity }: KnownSessions, key: string): boolean =>
  !isMainSession(key) && !sessionLastActivity[key] && !sessionLabels[key]

/**
 * Takes over the gateway's list. The `open` talk stays in it, though the runtime may not know it yet, or not any more.
 * `key` is the talk to show: the open one, now by its full key, or the first of the list if the open one was never known.
 */
export function withListed(
  known: KnownSessions,
  open: string,
  listed: readonly ChatSession[],
): { known: KnownSessions; key: string } {
  const key = fullKeyOf(open, listed)
  const isKept = isIn(listed, key) || isIn(known.sessions, key) || listed.length === 0
  const activity = listed.flatMap(session => (session.updatedAt ? [[session.key, session.updatedAt]] : []))
  const all: KnownSessions = {
    sessions: listed,
    sessionLabels: known.sessionLabels,
    sessionLastActivity: { ...known.sessionLastActivity, ...Object.fromEntries(activity) },
  }
  return isKept ? { known: withSession(all, key), key } : { known: all, key: listed[0]?.key ?? key }
}
