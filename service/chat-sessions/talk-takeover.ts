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

// Each line of a transcript is a record. There may be hundreds of megabytes, too much for one text.
const NEXT_HEADER = '\n{"type":"session",'
const NEXT_MESSAGE = '\n{"type":"message",'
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
async function mendTranscript(path: string): Promise<Buffer> {
  const transcript = (await readSharedFile(path)) ?? Buffer.alloc(0)
  if (transcript.includes(NEXT_HEADER)) {
    await changeSharedFile(path, found => found && withOneHeader(found))
    logger.info(`Took a second header out of the transcript ${path}`)
  }
  return transcript
}

function withOneHeader(transcript: Buffer): Buffer {
  const begin = transcript.indexOf(NEXT_HEADER)
  if (begin < 0) return transcript
  const end = transcript.indexOf('\n', begin + 1)
  const rest = end < 0 ? [] : [transcript.subarray(end)]
  return withOneHeader(Buffer.concat([transcript.subarray(0, begin), ...rest]))
}

function isStopped(transcript: Buffer): boolean {
  const begin = transcript.lastIndexOf(NEXT_MESSAGE) + 1
  const last = transcript.subarray(begin, transcript.indexOf('\n', begin))
  return findObject(parseJsonObject(last.toString()), 'message')?.stopReason === 'aborted'
}

function endTalks(talks: JsonObject, transcripts: ReadonlySet<string>): void {
  for (const talk of Object.values(talks)) {
    if (!isJsonObject(talk) || talk.status !== 'running') continue
    if (transcripts.has(`${textOf(talk.sessionId)}.jsonl`)) talk.status = 'done'
  }
}
