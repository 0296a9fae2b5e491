import type { CronHistoryMessage } from '#contract/scheduled-tasks'
import { findObject, textOf, trimmedText, type JsonObject } from '../core/json-object'
import type { CronSessionRef } from './session-key'

/** A time below this number is in seconds, others are in milliseconds. */
const FIRST_MILLISECONDS = 1_000_000_000_000

interface Known {
  sessionKey: string
  ref: CronSessionRef
  /** The job as the gateway lists it. */
  job: JsonObject | undefined
  /** Records of the job's run log. */
  runs: readonly JsonObject[]
  /** The session's entry in the runtime's index. */
  entry: JsonObject | undefined
}

/** Builds the messages that stand in for a missing transcript: the task, then its runs, or why there are none. */
export function buildCronSessionFallbackMessages(known: Known): CronHistoryMessage[] {
  const { sessionKey, ref, job, runs, entry } = known
  const now = Date.now()
  const system = (what: string, content: string, timestamp: number): CronHistoryMessage => ({
    id: `cron-${what}-${ref.jobId}`,
    role: 'system',
    content,
    timestamp,
  })
  const shown = runs
    .filter(run => !ref.runSessionId || run.sessionId === ref.runSessionId || run.sessionKey === sessionKey)
    .map(run => ({ run, time: normalizeTimestampMs(run.ts) ?? normalizeTimestampMs(run.runAtMs) ?? 0 }))
    .filter(({ time }) => time > 0)
    .toSorted((a, b) => a.time - b.time)
  const [first] = shown
  const runningAt = normalizeTimestampMs(findObject(job, 'state')?.runningAtMs)
  const touchedAt = normalizeTimestampMs(entry?.updatedAt)
  const begin = first ? (normalizeTimestampMs(first.run.runAtMs) ?? first.time) : (runningAt ?? touchedAt)

  const payload = findObject(job, 'payload')
  const prompt = textOf(payload?.message) || textOf(payload?.text)
  const name =
    trimmedText(job?.name) ||
    textOf(entry?.label)
      .replace(/^Cron:\s*/, '')
      .trim()
  const messages: CronHistoryMessage[] = []
  if (name || prompt) {
    const title = `Scheduled task${name && `: ${name}`}`
    messages.push(system('meta', title + (prompt && `\nPrompt: ${prompt}`), Math.max((begin ?? now) - 1, 0)))
  }
  messages.push(...shown.map(({ run, time }) => buildCronRunMessage(run, time)))
  if (!first && runningAt) {
    const text = 'This scheduled task is still running in OpenClaw, but no chat transcript is available yet.'
    messages.push(system('running', text, runningAt))
  }
  if (messages.length === 0) {
    const text = 'No chat transcript is available for this scheduled task yet.'
    messages.push(system('empty', text, touchedAt ?? now))
  }
  return messages
}

function buildCronRunMessage(run: JsonObject, timestamp: number): CronHistoryMessage {
  const failed = textOf(run.status).toLowerCase() === 'error'
  const result =
    trimmedText(run.summary) ||
    trimmedText(run.error) ||
    (failed ? 'Scheduled task failed.' : 'Scheduled task completed.')
  const duration = formatDuration(run.durationMs)
  const model = textOf(run.model) && [textOf(run.provider), run.model].filter(Boolean).join('/')
  const details = [duration && `Duration: ${duration}`, model && `Model: ${model}`]
    .filter(Boolean)
    .join(' | ')
  return {
    id: `cron-run-${textOf(run.sessionId) || timestamp}`,
    role: failed ? 'system' : 'assistant',
    content:
      (failed && !/^run failed:/i.test(result) ? 'Run failed: ' : '') +
      result +
      (details && `\n\n${details}`),
    timestamp,
    ...(failed && { isError: true }),
  }
}

function formatDuration(milliseconds: unknown): string {
  if (!Number.isFinite(milliseconds) || !milliseconds) return ''
  const ms = Number(milliseconds)
  if (ms < 1000) return `${Math.round(ms)}ms`
  return ms < 10_000 ? `${(ms / 1000).toFixed(1)}s` : `${Math.round(ms / 1000)}s`
}

/** Reads a time that is given in seconds, in milliseconds or as text. */
function normalizeTimestampMs(value: unknown): number | undefined {
  if (typeof value === 'string') return Date.parse(value) || undefined
  if (typeof value !== 'number') return undefined
  const milliseconds = value < FIRST_MILLISECONDS ? value * 1000 : value
  // A number too large for a `Date` is no time.
  return Number.isNaN(new Date(milliseconds).getTime()) ? undefined : milliseconds
}
