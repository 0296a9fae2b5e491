import { existsSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { findObject, isJsonObject, parseJsonObject, textOf, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { editRuntimeFile } from '../runtime-files/openclaw-config'
import { getSessionsDir } from '../runtime-files/session-index'
import { changeSharedFile, readSharedFile } from '../runtime-files/shared-file'

/** What a transcript begins with. Each of its lines is a record. */
const HEADER = '{"type":"session",'

/**
 * Ends what users have stopped, in the files of an earlier runtime: it leaves such an answer marked as a running one, and
 * today's runtime would go on with it. Where a talk's very first answer was stopped, the transcript has a second header,
 * with which today's runtime can't take the talks over, and never starts.
 */
export async function settleStoppedAnswers(): Promise<void> {
  for (const agentId of await readdir(join(getOpenClawConfigDir(), 'agents')).catch(() => [])) {
    const folder = getSessionsDir(agentId)
    const index = join(folder, 'sessions.json')
    if (!existsSync(index)) continue
    const stopped = new Set<string>()
    for (const name of await readdir(folder)) {
      if (!name.endsWith('.jsonl')) continue
      const path = join(folder, name)
      const transcript = (await readSharedFile(path))?.toString() ?? ''
      if (isStopped(transcript)) stopped.add(name)
      if (!transcript.includes(`\n${HEADER}`)) continue
      await changeSharedFile(path, found => found && Buffer.from(withOneHeader(found.toString())))
      logger.info(`Took a second header out of the transcript ${path}`)
    }
    if (stopped.size > 0) await editRuntimeFile(index, talks => endTalks(talks, stopped))
  }
}

const withOneHeader = (transcript: string): string =>
  transcript
    .split('\n')
    .filter((line, index) => index === 0 || !line.startsWith(HEADER))
    .join('\n')

function isStopped(transcript: string): boolean {
  const last = transcript
    .trimEnd()
    .split('\n')
    .findLast(line => line.startsWith('{"type":"message",'))
  return findObject(parseJsonObject(last ?? ''), 'message')?.stopReason === 'aborted'
}

function endTalks(talks: JsonObject, transcripts: ReadonlySet<string>): void {
  for (const talk of Object.values(talks)) {
    if (!isJsonObject(talk) || talk.status !== 'running') continue
    if (transcripts.has(`${textOf(talk.sessionId)}.jsonl`)) talk.status = 'done'
  }
}
