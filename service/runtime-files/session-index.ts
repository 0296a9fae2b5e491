import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { isJsonObject, ownValue, type JsonObject } from '../core/json-object'
import { getOpenClawConfigDir } from './folders'

/** The folder of an agent's talks. It holds a transcript of each talk, and their index, `sessions.json`. */
export const getSessionsDir = (agentId: string): string =>
  join(getOpenClawConfigDir(), 'agents', agentId, 'sessions')

/**
 * Whether the runtime keeps an agent's talks in a database. Files that an earlier one has left are then only read: when one
 * has changed before the runtime can do without them, it never starts again.
 */
export const hasSessionDatabase = (agentId: string): boolean =>
  existsSync(join(getSessionsDir(agentId), '..', 'agent', 'openclaw-agent.sqlite'))

const isOf = (sessionKey: string) => (entry: unknown) =>
  isJsonObject(entry) && (entry.key === sessionKey || entry.sessionKey === sessionKey)

/** The index holds its entries in a list named `sessions`, or under their keys. An entry may be just the transcript's name. */
export function findSessionEntry(index: JsonObject, sessionKey: string): unknown {
  const listed = Array.isArray(index.sessions) ? index.sessions.find(isOf(sessionKey)) : undefined
  return listed ?? ownValue(index, sessionKey)
}

export function removeSessionEntry(index: JsonObject, sessionKey: string): void {
  const isHere = isOf(sessionKey)
  if (Array.isArray(index.sessions)) index.sessions = index.sessions.filter(entry => !isHere(entry))
  else delete index[sessionKey]
}
