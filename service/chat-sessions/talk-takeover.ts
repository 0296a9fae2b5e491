import { existsSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { findObject, isJsonObject, parseJsonObject, textOf, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { move } from '../core/move'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { editRuntimeFile } from '../runtime-files/openclaw-config'
import { getSessionsDir } from '../runtime-files/session-index'
import { changeSharedFile, readSharedFile } from '../runtime-files/shared-file'

/** What a transcript begins with. Each of its lines is a record. */
const HEADER = '{"type":"session",'
const DELETED = '.deleted.jsonl'

/**
 * Today's runtime takes over the talks that an earlier one has left in files, and doesn't start before it has them all.
 * This mends what hinders it, and ends what users have stopped: the earlier one leaves such an answer marked as a running
 * one, and today's would go on with it.
 */
export async function prepareTalkTakeover(): Promise<void> {
  for (const agentId of await readdir(join(getOpenClawConfigDir(), 'agents')).catch(() => [])) {
    const folder = getSessionsDir(agentId)
    const index = join(folder, 'sessions.json')
    if (!existsSync(index)) continue
    const stopped = new Set<string>()
    for (const name of await readdir(folder)) {
      const path = join(folder, name)
      if (name.endsWith(DELETED)) await nameAsDeleted(path)
      else if (name.endsWith('.jsonl') && isStopped(await mendTranscript(path))) stopped.add(name)
    }
    if (stopped.size > 0) await editRuntimeFile(index, talks => endTalks(talks, stopped))
  }
}

/** Gives the transcript of a deleted talk the runtime's own name for one. It takes any other for a talk's present one. */
async function nameAsDeleted(path: string): Promise<void> {
  const { mtime } = await stat(path)
  const time = mtime.toISOString().replaceAll(':', '-')
  await move(path, `${path.slice(0, -DELETED.length)}.jsonl.deleted.${time}`)
}

/** Where a talk's very first answer was stopped, its transcript has a second header. Answers the transcript. */
async function mendTranscript(path: string): Promise<string> {
  const transcript = (await readSharedFile(path))?.toString() ?? ''
  if (transcript.includes(`\n${HEADER}`)) {
    await changeSharedFile(path, found => found && Buffer.from(withOneHeader(found.toString())))
    logger.info(`Took a second header out of the transcript ${path}`)
  }
  return transcript
}

const withOneHeader = (transcript: string): string =>
  transcript
    .split('\n')
    .filter((line, index) => index === 0 || !line.startsWith(HEADER))
    .join('\n')

function isStopped(transcript: string): boolean {
  const last = transcript.split('\n').findLast(line => line.startsWith('{"type":"message",'))
  return findObject(parseJsonObject(last ?? ''), 'message')?.stopReason === 'aborted'
}

function endTalks(talks: JsonObject, transcripts: ReadonlySet<string>): void {
  for (const talk of Object.values(talks)) {
    if (!isJsonObject(talk) || talk.status !== 'running') continue
    if (transcripts.has(`${textOf(talk.sessionId)}.jsonl`)) talk.status = 'done'
  }
}
