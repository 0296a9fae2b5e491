import { reasonText } from '#contract/reasons'
import { existsSync } from 'node:fs'
import { isAbsolute, join, relative, resolve } from 'node:path'
import { isFolderName } from '../core/folders'
import { givenText, isJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { move } from '../core/move'
import { editRuntimeFile } from '../runtime-files/openclaw-config'
import {
  findSessionEntry,
  getSessionsDir,
  hasSessionDatabase,
  removeSessionEntry,
} from '../runtime-files/session-index'

const ENDING = '.jsonl'

/** Raised when the session doesn't exist (404) or its key isn't valid (400). */
export class SessionRefusal extends Error {
  constructor(
    /** The HTTP status to answer with. */
    readonly status: 400 | 404,
    message: string,
  ) {
    super(message)
  }
}

/** Calls a method of the running gateway. */
type Gateway = { rpc: (method: string, params: object) => Promise<unknown> }

/**
 * Takes a session out of the runtime's index, and only then sets its transcript aside under another name: as long as
 * the session is listed, the runtime may go on writing it. A runtime that keeps its sessions in a database deletes them
 * itself.
 */
export async function deleteSession(
  sessionKey: string,
  gateway: Gateway,
  edit = editRuntimeFile,
): Promise<void> {
  const agentId = agentIdOf(sessionKey)
  const folder = getSessionsDir(agentId)
  const takeOut = (index: JsonObject) => {
    const entry = findSessionEntry(index, sessionKey)
    if (entry === undefined) return undefined
    const path = transcriptOf(entry, sessionKey, folder)
    removeSessionEntry(index, sessionKey)
    return path
  }
  const transcript = hasSessionDatabase(agentId)
    ? undefined
    : await edit(join(folder, 'sessions.json'), takeOut)
  if (transcript) await setAside(transcript)
  else await deleteInGateway(sessionKey, gateway)
  logger.info(`[session:delete] Deleted "${sessionKey}"`)
}

async function deleteInGateway(key: string, gateway: Gateway): Promise<void> {
  // An agent always has its main session, which can only be emptied.
  const method = key.endsWith(':main') ? 'sessions.reset' : 'sessions.delete'
  const answer = await gateway.rpc(method, { key })
  if (isJsonObject(answer) && answer.deleted === false) throw unknownSession(key)
}

const unknownSession = (session: string) =>
  new SessionRefusal(404, reasonText('Cannot resolve file for session: {session}', { session }))

function agentIdOf(sessionKey: unknown): string {
  const [kind, agentId = '', rest] = typeof sessionKey === 'string' ? sessionKey.split(':') : []
  if (kind !== 'agent' || !isFolderName(agentId)) {
    throw new SessionRefusal(400, `Invalid sessionKey: ${String(sessionKey)}`)
  }
  if (rest === undefined) throw new SessionRefusal(400, `sessionKey has too few parts: ${String(sessionKey)}`)
  return agentId
}

/** The path of a session's transcript. Raises when the index names none, or a file outside the agent's folder. */
function transcriptOf(entry: unknown, sessionKey: string, folder: string): string {
  const path = resolve(folder, (isJsonObject(entry) ? fileOf(entry) : givenText(entry)) ?? '.')
  const inside = relative(folder, path)
  if (!inside || inside.startsWith('..') || isAbsolute(inside)) throw unknownSession(sessionKey)
  return path.endsWith(ENDING) ? path : path + ENDING
}

const fileOf = ({ sessionFile, file, fileName, path, id, sessionId }: JsonObject) =>
  [sessionFile, file, fileName, path, id, sessionId].map(givenText).find(name => name !== undefined)

async function setAside(transcript: string): Promise<void> {
  const name = transcript.slice(0, -ENDING.length)
  // A runtime that was still at work brings a deleted session back, with nothing but its last words.
  const isBack = existsSync(`${name}.deleted.jsonl`)
  try {
    await move(transcript, `${name}${isBack ? `-${Date.now()}` : ''}.deleted.jsonl`)
  } catch (error) {
    logger.warn('[session:delete] Could not rename file:', error)
  }
}
