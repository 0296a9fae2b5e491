/*
 * Fills a new home folder with 300 identical transcripts and times the usage history over them,
 * without and with message contents, against plain reading of the same files. `measure` gives the
 * total time and the longest stretch in which the event loop had no turn. The environment is
 * changed before the history module is imported, so whatever that reads while loading already
 * points to the new folder.
 */
import './our-shell'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { makeHome } from '../scripts/make-home'
import { report } from './report'

const TRANSCRIPTS = 300
const CALLS = 67
const CALL_BYTES = 5_000
/** What a call was about: files read, pages fetched. */
const TOOL_BYTES = 20_000

/** How long a user with 500 MB of transcripts waits for the token usage, and what else waits meanwhile. */
export default async function tokenUsage(): Promise<void> {
  const { HOME: home } = Object.assign(process.env, makeHome())
  const folder = join(home, '.openclaw', 'agents', 'main', 'sessions')
  mkdirSync(folder, { recursive: true })
  const line = (message: object) => JSON.stringify({ timestamp: '2026-01-01T00:00:00Z', message })
  const usage = { input: 900, output: 80, cost: { total: 0.01 } }
  const lines = [
    line({ role: 'toolResult', content: 'x'.repeat(TOOL_BYTES) }),
    line({ role: 'assistant', model: 'm', usage, content: 'y'.repeat(CALL_BYTES) }),
  ]
  // 67 pairs of a tool result and an answer make 134 lines, about 1.7 MB. Over 300 files that is
  // about 500 MB.
  const transcript = Array(CALLS).fill(lines).flat().join('\n')
  const files = Array.from({ length: TRANSCRIPTS }, (_, i) => join(folder, `${i}.jsonl`))
  for (const file of files) writeFileSync(file, transcript)

  const { getRecentTokenUsageHistory } = await import('../service/token-usage/token-usage-history')
  const read = await measure(async () => {
    for (const file of files) await readFile(file)
  })
  const size = `${Math.round((TRANSCRIPTS * transcript.length) / 1e6)} MB`
  for (const withContent of [false, true]) {
    const asked = await measure(() => getRecentTokenUsageHistory({ withContent }))
    const what = `The usage in ${size} of transcripts${withContent ? ' with what was written' : ''}`
    report(what, asked.ms, ['read alone', read.ms], 10_000)
    report('The longest pause meanwhile', asked.pauseMs, ['of the reading alone', read.pauseMs], 50)
  }
  rmSync(home, { recursive: true })
}

async function measure(work: () => Promise<unknown>): Promise<{ ms: number; pauseMs: number }> {
  const start = performance.now()
  let last = start
  let pauseMs = 0
  // The timer can't fire while synchronous work holds the thread. A block of 40 ms therefore shows
  // up as a gap of at least 40 ms between two ticks.
  const watch = setInterval(() => {
    pauseMs = Math.max(pauseMs, performance.now() - last)
    last = performance.now()
  }, 1)
  await work()
  clearInterval(watch)
  // Work that blocks right up to its end has no tick after it, so the last gap is added here.
  return { ms: performance.now() - start, pauseMs: Math.max(pauseMs, performance.now() - last) }
}
