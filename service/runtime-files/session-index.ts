import { join } from 'node:path'
import { isJsonObject, ownValue, type JsonObject } from '../core/json-object'
import { getOpenClawConfigDir } from './folders'

/** An agent's talks: a transcript of each, and `sessions.json`, their index. */
export const getSessionsDir = (agentId: string): string =>
  join(getOpenClawConfigDir(), 'agents', agentId, 'sessions')

const isOf = (sessionKey: string) => (entry: unknown) =>
  isJsonObject(entry) && (entry.key === sessionKey || entry.sessionKey === sessionKey)

/** The index has its entries in a list of `sessions`, or by their keys. An entry may be the transcript's name alone. */
export function findSessionEntry(index: JsonObject, sessionKey: string): unknown {
  const listed = Array.isArray(index.sessions) ? index.sessions.find(isOf(sessionKey)) : undefined
  return listed ?? ownValue(index, sessionKey)
}

export function removeSessionEntry(index: JsonObject, sessionKey: string): void {
  const isHere = isOf(sessionKey)
  if (Array.isArray(index.sessions)) index.sessions = index.sessions.filter(entry => !isHere(entry))
  else delete index[sessionKey]
}
