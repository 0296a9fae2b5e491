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

/** Reads the gateway's list. It may hold a talk twice, by its full key and by the key's end: the full key stays. */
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

const fullKeyOf = (key: string, sessions: readonly ChatSession[]): string =>
  key.startsWith('agent:')
    ? key
    : (sessions.find(one => one.key !== key && one.key.replace(/^agent:[^:]*:/, '') === key)?.key ?? key)

/** The name of a talk, made from the first thing that the user has said in it. */
export function labelFrom(words: string): string {
  const letters = Array.from(words.trim())
  return letters.slice(0, LABEL_LENGTH).join('') + (letters.length > LABEL_LENGTH ? '…' : '')
}
