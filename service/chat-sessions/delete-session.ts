import { access } from 'node:fs/promises'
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

/** Removes a session from the runtime's index. Its transcript is kept under another name. */
export async function deleteSession(sessionKey: string, edit = editRuntimeFile): Promise<void> {
  const folder = getSessionsDir(agentIdOf(sessionKey))
  let putBack = async () => {}
  try {
    await edit(
      join(folder, 'sessions.json'),
      async index => {
        putBack = await setAside(transcriptOf(index, sessionKey, folder))
        removeSessionEntry(index, sessionKey)
      },
      { unreadable: 'raise' },
    )
  } catch (error) {
    // The session is still in the index, and would open empty without its transcript.
    await putBack()
    throw error
  }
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
    throw new SessionRefusal(404, `Cannot resolve file for session: ${sessionKey}`)
  }
  return path.endsWith(ENDING) ? path : path + ENDING
}

const fileOf = ({ sessionFile, file, fileName, path, id, sessionId }: JsonObject) =>
  [sessionFile, file, fileName, path, id, sessionId].map(givenText).find(name => name !== undefined)

/** Renames a transcript so that the runtime no longer finds it, and returns a function that undoes that. */
async function setAside(transcript: string): Promise<() => Promise<void>> {
  const aside = transcript.slice(0, -ENDING.length) + '.deleted.jsonl'
  try {
    await access(transcript)
    await move(transcript, aside)
  } catch (error) {
    logger.warn('[session:delete] Could not rename file:', error)
    return async () => {}
  }
  return () => move(aside, transcript)
}
