import { reasonText } from '#contract/reasons'
import { existsSync } from 'node:fs'
import { isAbsolute, join, relative, resolve } from 'node:path'
import { isFolderName } from '../core/folders'
import { givenText, isJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { move } from '../core/move'
import { editRuntimeFile } from '../runtime-files/openclaw-config'
import { findSessionEntry, getSessionsDir, removeSessionEntry } from '../runtime-files/session-index'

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

/**
 * Takes a session out of the runtime's index, and only then sets its transcript aside under another name: as long as
 * the session is listed, the runtime may go on writing it.
 */
export async function deleteSession(sessionKey: string, edit = editRuntimeFile): Promise<void> {
  const folder = getSessionsDir(agentIdOf(sessionKey))
  const transcript = await edit(join(folder, 'sessions.json'), index => {
    const path = transcriptOf(index, sessionKey, folder)
    removeSessionEntry(index, sessionKey)
    return path
  })
  await setAside(transcript)
  logger.info(`[session:delete] Removed "${sessionKey}" from sessions.json`)
}

function agentIdOf(sessionKey: unknown): string {
  const [kind, agentId = '', rest] = typeof sessionKey === 'string' ? sessionKey.split(':') : []
  if (kind !== 'agent' || !isFolderName(agentId)) {
    throw new SessionRefusal(400, `Invalid sessionKey: ${String(sessionKey)}`)
  }
  if (rest === undefined) throw new SessionRefusal(400, `sessionKey has too few parts: ${String(sessionKey)}`)
  return agentId
}

/** The path of a session's transcript. Raises when the index names a file outside the agent's folder. */
function transcriptOf(index: JsonObject, sessionKey: string, folder: string): string {
  const entry = findSessionEntry(index, sessionKey)
  const path = resolve(folder, (isJsonObject(entry) ? fileOf(entry) : givenText(entry)) ?? '.')
  const inside = relative(folder, path)
  if (!inside || inside.startsWith('..') || isAbsolute(inside)) {
    throw new SessionRefusal(
      404,
      reasonText('Cannot resolve file for session: {session}', { session: sessionKey }),
    )
  }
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
