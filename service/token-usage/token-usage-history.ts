import type { TokenUsageEntry } from '#contract/token-usage'
import { createReadStream } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { isFolderName } from '../core/folders'
import { logger } from '../core/logger'
import type { GatewayManager } from '../gateway/manager'
import { listConfiguredAgentIds } from '../runtime-files/agents'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { readGatewayUsage } from './gateway-usage'
import { readTranscriptLine } from './transcript-line'

interface Transcript {
  path: string
  sessionId: string
  agentId: string
  modifiedMs: number
}

interface Wanted {
  /** How many entries are wanted. Anything but a number asks for all. */
  limit?: unknown
  /** False leaves out what the models wrote, by far the largest part, and only tells where they wrote something. */
  withContent?: boolean
  /** Knows the sessions whose transcripts are no files, or not any more. */
  gateway?: Pick<GatewayManager, 'isConnected' | 'rpc'>
}

/**
 * What the agents' calls of models have cost, newest first, out of the transcripts that the runtime writes. Transcripts
 * are read from the one changed last, and only until there are as many entries as wanted.
 */
export async function getRecentTokenUsageHistory({
  limit: wanted,
  withContent = true,
  gateway,
}: Wanted = {}): Promise<TokenUsageEntry[]> {
  const limit = Number.isFinite(wanted) ? Math.max(Math.floor(Number(wanted)), 1) : Infinity
  const told = gateway?.isConnected() ? await readGatewayUsage(gateway) : []
  // The file of such a session is what an earlier runtime has left. The session may have gone on since then.
  const toldIds = new Set(told.map(({ sessionId }) => sessionId))
  let found: TokenUsageEntry[] = []
  for (const transcript of await listTranscripts()) {
    if (found.length >= limit) break
    if (toldIds.has(transcript.sessionId)) continue
    try {
      const entries = await readTranscript(transcript, withContent)
      found = found.concat(entries.toReversed().slice(0, limit - found.length))
    } catch (error) {
      logger.debug(`Failed to read token usage transcript ${transcript.path}:`, error)
    }
  }
  return [...told, ...found]
    .map(entry => ({ entry, time: Date.parse(entry.timestamp) || 0 }))
    .toSorted((a, b) => b.time - a.time)
    .slice(0, limit)
    .map(({ entry }) => entry)
}

/** What a model wrote in a call; undefined when the call isn't in the transcripts any more. */
export async function getTokenUsageContent(
  call: Pick<TokenUsageEntry, 'agentId' | 'sessionId' | 'timestamp'>,
): Promise<string | undefined> {
  for (const transcript of await listTranscripts()) {
    if (transcript.agentId !== call.agentId || transcript.sessionId !== call.sessionId) continue
    const entries = await readTranscript(transcript, true)
    const found = entries.find(({ timestamp, content }) => content && timestamp === call.timestamp)
    if (found) return found.content
  }
  return undefined
}

async function listTranscripts(): Promise<Transcript[]> {
  const folder = join(getOpenClawConfigDir(), 'agents')
  const [configured, folders] = await Promise.all([listConfiguredAgentIds().catch(() => []), namesIn(folder)])
  const agentIds = [...new Set([...configured, ...folders])].filter(isFolderName)
  const ofAgents = await Promise.all(agentIds.map(agentId => transcriptsOf(agentId, join(folder, agentId))))
  return ofAgents.flat().toSorted((a, b) => b.modifiedMs - a.modifiedMs)
}

async function transcriptsOf(agentId: string, folder: string): Promise<Transcript[]> {
  const names = await namesIn(join(folder, 'sessions'))
  const found = names.map(async (name): Promise<Transcript[]> => {
    const sessionId = sessionIdOf(name)
    const path = join(folder, 'sessions', name)
    const status = sessionId ? await stat(path).catch(() => undefined) : undefined
    return status?.isFile() ? [{ path, sessionId, agentId, modifiedMs: status.mtimeMs }] : []
  })
  return (await Promise.all(found)).flat()
}

/** Empty when there is no such folder. */
const namesIn = (folder: string): Promise<string[]> => readdir(folder).catch(() => [])

/**
 * The session to which a transcript belongs. Sessions that were reset or deleted count too: their calls have been paid
 * for. Empty when the file is no transcript.
 */
export function sessionIdOf(fileName: string): string {
  if (!/\.jsonl($|\.(reset|deleted)\.)/.test(fileName)) return ''
  return fileName.replace(/\.(reset|deleted)\..+/, '').replace(/\.jsonl$/, '')
}

const LINE_FEED = 10
/** Only lines with these bytes can tell of a model's call, and parsing the others would take most of the time. */
const USAGE = Buffer.from('"usage"')

/**
 * The calls in a transcript, in the order of its lines. Transcripts can hold hundreds of megabytes, so they are read in
 * pieces: between two of them the service process does its other work.
 */
async function readTranscript(
  { path, sessionId, agentId }: Transcript,
  withContent: boolean,
): Promise<TokenUsageEntry[]> {
  const entries: TokenUsageEntry[] = []
  const take = (line: Buffer) => {
    const reading = line.includes(USAGE) && readTranscriptLine(line.toString())
    if (!reading) return
    const { content, ...entry } = reading
    const told = withContent ? { content } : { hasContent: true as const }
    entries.push({ ...entry, sessionId, agentId, ...(content && told) })
  }
  /** The pieces of a line whose end hasn't been read yet. */
  let begun: Buffer[] = []
  for await (const piece of createReadStream(path, { highWaterMark: 256 * 1024 }) as AsyncIterable<Buffer>) {
    let start = 0
    for (let end = piece.indexOf(LINE_FEED); end >= 0; end = piece.indexOf(LINE_FEED, start)) {
      take(Buffer.concat([...begun, piece.subarray(start, end)]))
      begun = []
      start = end + 1
    }
    begun.push(piece.subarray(start))
  }
  take(Buffer.concat(begun))
  return entries
}
