/*
 * Writes the history that a new runtime folder starts with: two finished chats and one run of a
 * scheduled task. Each chat takes its start time and adds its messages in the order of time, at
 * fixed distances from that start. A tool's call and its result are tied together by an id such as
 * "c1", and the result comes right after the answer that made the call. The task's run has no
 * messages, just a session and a line in the job's log.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { drawBars } from './bar-chart'
import type { JsonObject } from './capability'
import { appendRecord, inDatabase, inRuntimeFolder } from './runtime-folder'
import { addAnswer, addMessage, noteSession } from './sessions'

const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

/**
 * Keys that are whole numbers are listed in ascending order, so the table and the bars both go
 * from dock 1 to dock 5. The answer below relies on the values: 11 hours for dock 4 against 5 for
 * the next best is "more than twice".
 */
const DOCKS = { 1: 3, 2: 5, 3: 2, 4: 11, 5: 3 }

const words = (text: string): JsonObject => ({ type: 'text', text })
const thinking = (text: string): JsonObject => ({ type: 'thinking', thinking: text })
const call = (id: string, name: string, input: JsonObject): JsonObject => ({
  type: 'toolCall',
  id,
  name,
  arguments: input,
})
/**
 * Unlike the three helpers above, which make parts of a message, this makes a whole message. `id`
 * has to be the one given to `call`.
 */
const result = (id: string, name: string, details: JsonObject, ...content: JsonObject[]): JsonObject => ({
  role: 'toolResult',
  toolCallId: id,
  toolName: name,
  content,
  details,
})

/** Fills a new runtime folder with a talk of today, an old one, and the session of a scheduled task. */
export function beginWithOldTalks(now = Date.now()): void {
  // The chat opens the group "Today" by itself: this talk belongs there, also right after midnight.
  talkAboutDocks(Math.max(now - 40 * MINUTE_MS, new Date(now).setHours(0, 0, 0, 0)))
  // The start time is also part of the session's key, so each chat needs a time of its own.
  talkAboutScanners(now - 40 * DAY_MS)
  runParcelCheck(now - DAY_MS)
}

/** Earlier runtimes have stored a user's words with what surrounds them. */
const asEarlier = (question: string): string =>
  `Sender (untrusted metadata):\n\`\`\`json\n{\n  "label": "Kelvane (gateway-client)"\n}\n\`\`\`\n\n[Fri 2026-04-03 10:12 UTC] ${question}`

function talkAboutDocks(at: number): void {
  const session = `agent:main:session-${at}`
  const table = inRuntimeFolder('workspace', 'free-docks.csv')
  // Writing a file doesn't create its folder, so this comes first.
  mkdirSync(inRuntimeFolder('workspace'), { recursive: true })
  const lines = Object.entries(DOCKS).map(([dock, hours]) => `${dock},${hours}`)
  writeFileSync(table, `dock,free_hours\n${lines.join('\n')}\n`)
  const picture = { data: drawBars(Object.values(DOCKS)).toString('base64'), mimeType: 'image/png' }

  addMessage(session, { role: 'user', content: asEarlier('Which dock is free on Wednesdays?') }, at)
  addAnswer(session, [call('c1', 'read', { path: table })], 'toolUse', at + 4000)
  // Repeats the table's rows without the heading. The call is at 4000 ms and the result at 4400,
  // which leaves room for the 350 ms that the tool claims.
  const found = result('c1', 'read', { status: 'completed', durationMs: 350 }, words(lines.join('\n')))
  addMessage(session, found, at + 4400)
  addAnswer(session, [call('c2', 'draw', { bars: Object.values(DOCKS) })], 'toolUse', at + 6000)
  const drawn = result('c2', 'draw', { status: 'completed', durationMs: 80 }, { type: 'image', ...picture })
  addMessage(session, drawn, at + 6100)
  const answer = `**Dock 4** is free for eleven hours, more than twice as long as any other. To ask the log again:

\`\`\`python
free = log[log.weekday == "Wednesday"].groupby("dock").free_hours.sum()
print(free.sort_values(ascending=False))
\`\`\`

The hours of all docks are in ${table}`
  // "stop" ends the turn, whereas the answers above end with "toolUse" because a result follows
  // them.
  addAnswer(session, [words(answer)], 'stop', at + 9000)
}

function talkAboutScanners(at: number): void {
  const session = `agent:main:session-${at}`
  const question =
    'Compare the three offers for the handheld scanners and tell me which one survives the cold store.'
  const url = 'https://data-sheets.example/scanner-b'
  addMessage(session, { role: 'user', content: question }, at)
  const doubt =
    'The cold store runs at −24 °C. What counts is the battery’s lower limit, not the housing’s. Offer B names only storage temperature, so I need its data sheet.'
  // One answer holds both the thinking and the call that comes of it.
  addAnswer(session, [thinking(doubt), call('c1', 'web_fetch', { url })], 'toolUse', at + 5000)
  const refusal = words('403 Forbidden\nThe data sheet is for registered dealers.')
  // A failed call has the same form as a good one: the failure shows in `status` and in the text.
  addMessage(session, result('c1', 'web_fetch', { status: 'error', durationMs: 1200 }, refusal), at + 6200)
  const answer = `Only **offer B** can. Ask for its data sheet first: I wasn’t let in.

| Offer | Works down to | In the cold store |
| --- | --- | --- |
| A | −10 °C | switches itself off |
| B | −30 °C, says the offer | a whole shift |
| C | −20 °C | loses half its battery within an hour |`
  addAnswer(session, [words(answer)], 'stop', at + 11_000)
}

/** Runs of scheduled tasks leave a line in their log, and no transcript. */
function runParcelCheck(at: number): void {
  // The same id as that of a sample job in the scheduled tasks, so `cron.runs` finds this line for
  // it.
  const jobId = 'parcel-check'
  // The session has to be noted first, because the log line carries its id.
  const { sessionId } = noteSession(`agent:main:cron:${jobId}`, at, 'Cron: Parcel check')
  const summary = 'Two parcels for dock 4 are late: KV-2041 by a day, KV-2077 by three hours.'
  const run = { jobId, action: 'finished', status: 'ok', summary, sessionId, runAtMs: at, durationMs: 8200 }
  appendRecord(inDatabase(`cron/runs/${jobId}.jsonl`), { ts: at, ...run })
}
