import { fieldsOf, listOf, text } from '../../base/read-record'
import { readRuntimeTime } from './runtime-time'

export interface ChatSession {
  key: string
  label?: string
  displayName?: string
  /** Milliseconds. */
  updatedAt?: number
}

const LABEL_LENGTH = 50

const readSession = fieldsOf<ChatSession>({
  key: text,
  label: text,
  displayName: text,
  updatedAt: value => readRuntimeTime(value) || undefined,
})

/** The gateway's list. A session that it also lists by the end of its key alone is listed once. */
export function readSessions(list: unknown): ChatSession[] {
  const sessions =
    listOf(value => {
      const { key, ...session } = readSession(value) ?? {}
      return key ? { ...session, key } : undefined
    })(list) ?? []
  const known = new Set<string>()
  return sessions.filter(({ key }) => {
    const isRepeated = known.has(key) || fullKeyOf(key, sessions) !== key
    known.add(key)
    return !isRepeated
  })
}

export const fullKeyOf = (key: string, sessions: readonly ChatSession[]): string =>
  key.startsWith('agent:')
    ? key
    : (sessions.find(one => one.key !== key && one.key.replace(/^agent:[^:]*:/, '') === key)?.key ?? key)

/** From the first thing that the user has said. */
export function labelFrom(words: string): string {
  const letters = Array.from(words.trim())
  return letters.slice(0, LABEL_LENGTH).join('') + (letters.length > LABEL_LENGTH ? '…' : '')
}
