import { Cron } from 'croner'
import { setTimeout as delay } from 'node:timers/promises'
import { isObject, text, type Capability, type JsonObject } from './capability'
import { appendRecord, readRecord, writeRecord } from './runtime-folder'
import { noteSession } from './sessions'

const FILE = 'cron/cron.json'
const ROUND_MS = 1000
/** How long the agent takes for any task. */
const RUN_MS = 400
const HOUR_MS = 60 * 60_000

/** Tasks that the agent does by itself at their times. People edit the file, too, so a job may lack any field. */
export const scheduledTasks: Capability = {
  methods: {
    'cron.list': ({ includeDisabled }) => ({
      jobs: readJobs().filter(job => includeDisabled || job.enabled),
    }),
    'cron.add'(params) {
      if (!text(params.name).trim()) throw new Error('invalid cron.add params: name is required')
      const job = planned({ enabled: true, ...params, id: crypto.randomUUID(), createdAtMs: Date.now() })
      writeJobs([...readJobs(), job])
      return job
    },
    'cron.update': ({ id, patch }) =>
      change(id, job => planned({ ...job, ...(isObject(patch) && mergeFields(job, patch)) })),
    'cron.remove'({ id }) {
      const jobs = readJobs()
      const left = jobs.filter(job => job.id !== id)
      writeJobs(left)
      return { ok: true, removed: left.length < jobs.length }
    },
    async 'cron.run'({ id, mode }) {
      const job = find(id)
      if (mode !== 'force' && !isDue(job)) return { ok: true, ran: false, reason: 'not-due' }
      await run(job)
      return { ok: true, ran: true }
    },
  },
  begin() {
    const kept = readRecord<unknown>(FILE, undefined) ? readJobs() : SAMPLES.map(planned)
    // Tasks that were running when the gateway ended aren't running any more.
    writeJobs(kept.map(job => ({ ...job, state: { ...stateOf(job), runningAtMs: undefined } })))
    const runWhatIsDue = async () => Promise.all(readJobs().filter(isDue).map(run))
    setInterval(() => runWhatIsDue().catch(error => console.error('[cron]', error)), ROUND_MS)
  },
}

/** The jobs of a new runtime folder: a sound one, and one that another program has left with a damaged time. */
const SAMPLES: JsonObject[] = [
  {
    id: 'parcel-check',
    name: 'Parcel check',
    schedule: { kind: 'every', everyMs: 2 * HOUR_MS },
    payload: { kind: 'agentTurn', message: 'Look up the parcels for dock 4 and name those that are late.' },
    enabled: true,
    sessionTarget: 'isolated',
    delivery: { mode: 'none' },
    createdAtMs: Date.now(),
  },
  {
    id: 'supplier-digest',
    name: 'Supplier digest',
    schedule: { kind: 'cron', expr: '0 9 1 * *', tz: 'Europe/Amsterdam' },
    payload: { kind: 'systemEvent', text: 'Summarize this month’s mails from suppliers.' },
    enabled: false,
    createdAtMs: 'last spring',
  },
]

const readJobs = () => readRecord<{ jobs: unknown[] }>(FILE, { jobs: [] }).jobs.filter(isObject)
const writeJobs = (jobs: JsonObject[]) => writeRecord(FILE, { version: 1, jobs })
const stateOf = ({ state }: JsonObject): JsonObject => (isObject(state) ? state : {})

function isDue(job: JsonObject): boolean {
  const { runningAtMs, nextRunAtMs } = stateOf(job)
  return job.enabled === true && !runningAtMs && typeof nextRunAtMs === 'number' && nextRunAtMs <= Date.now()
}

function find(id: unknown): JsonObject {
  const job = readJobs().find(one => one.id === id)
  if (!job) throw new Error(`unknown cron job id: ${text(id)}`)
  return job
}

function change(id: unknown, edit: (job: JsonObject) => JsonObject): JsonObject {
  const changed = edit(find(id))
  writeJobs(readJobs().map(job => (job.id === id ? changed : job)))
  return changed
}

/** The job's fields with those of the patch. A schedule is replaced as a whole, other objects field by field. */
const mergeFields = (job: JsonObject, patch: JsonObject): JsonObject =>
  Object.fromEntries(
    Object.entries(patch).map(([key, value]) => {
      const before = job[key]
      return [
        key,
        key !== 'schedule' && isObject(before) && isObject(value) ? { ...before, ...value } : value,
      ]
    }),
  )

/** The job with the time of its next run. */
function planned(job: JsonObject): JsonObject {
  const now = Date.now()
  const nextRunAtMs = job.enabled ? nextRun(job.schedule, now) : undefined
  return { ...job, updatedAtMs: now, state: { ...stateOf(job), nextRunAtMs } }
}

function nextRun(schedule: unknown, now: number): number | undefined {
  const { kind, expr, tz, everyMs, at } = isObject(schedule) ? schedule : {}
  if (kind === 'cron') {
    const cron = new Cron(text(expr), text(tz) ? { timezone: text(tz) } : {})
    return cron.nextRun(new Date(now))?.getTime()
  }
  if (kind === 'every' && Number(everyMs) > 0) return now + Number(everyMs)
  const time = Date.parse(text(at))
  if (kind !== 'at' || Number.isNaN(time)) throw new Error('invalid cron job: schedule')
  return time > now ? time : undefined
}

async function run({ id }: JsonObject): Promise<void> {
  const runAtMs = Date.now()
  change(id, job => ({ ...job, state: { ...stateOf(job), runningAtMs: runAtMs } }))
  await delay(RUN_MS)
  const durationMs = Date.now() - runAtMs
  const { name, payload, delivery } = find(id)
  const outcome = outcomeOf(isObject(payload) ? payload : {}, isObject(delivery) ? delivery : {})
  change(id, job => {
    const { runningAtMs: _over, lastError: _before, ...state } = stateOf(planned(job))
    const last = { lastRunAtMs: runAtMs, lastStatus: outcome.status, lastDurationMs: durationMs }
    return { ...job, state: { ...state, ...last, ...(outcome.error && { lastError: outcome.error }) } }
  })
  const sessionId = crypto.randomUUID()
  const sessionKey = `agent:main:cron:${text(id)}:run:${sessionId}`
  const entry = { ts: Date.now(), jobId: id, action: 'finished', ...outcome, runAtMs, durationMs }
  appendRecord(`cron/runs/${text(id)}.jsonl`, { ...entry, sessionId, sessionKey })
  noteSession(`agent:main:cron:${text(id)}`, Date.now(), `Cron: ${text(name)}`)
}

/** There is no model behind the agent: it says what it would have done. */
function outcomeOf(payload: JsonObject, delivery: JsonObject) {
  if (delivery.mode === 'announce' && !delivery.channel)
    return { status: 'error', error: 'Channel is required' }
  return { status: 'ok', summary: `Done: ${text(payload.message) || text(payload.text)}` }
}
