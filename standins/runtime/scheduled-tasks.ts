/*
 * Keeps jobs in a file, starts those that are due and logs how they went. The file is the only
 * state: each method reads it anew and writes the whole list back. `begin` prepares it and then
 * looks for due jobs once a second. A run marks its job as running, waits, works out the answer,
 * and stores the result with the time of the next run. Events tell of its start and end.
 */
import { Cron } from 'croner'
import { setTimeout as delay } from 'node:timers/promises'
import { answerTo } from './agent'
import { isObject, text, type Capability, type Gateway, type JsonObject } from './capability'
import { use } from './chat'
import { habits } from './habits'
import { appendRecord, inDatabase, readRecord, readRecords, writeRecord } from './runtime-folder'
import { addAnswer, addMessage, noteSession } from './sessions'

/**
 * Asked anew each time, because the place depends on the runtime's habits and a former file may
 * have to be moved there first.
 */
const jobFile = () => inDatabase('cron/jobs.json')
const runLog = (id: unknown) => inDatabase(`cron/runs/${text(id)}.jsonl`)
const ROUND_MS = 1000
/** How long the agent takes for any task. */
const RUN_MS = 1000
const HOUR_MS = 60 * 60_000

/** Tasks that the agent does by itself at their times. People edit the file, too, so a job may lack any field. */
export const scheduledTasks: Capability = {
  methods: {
    'cron.list': ({ includeDisabled }) => ({
      jobs: readJobs().filter(job => includeDisabled || job.enabled),
    }),
    'cron.add'(params) {
      if (!text(params.name).trim()) throw new Error('invalid cron.add params: name is required')
      // The caller may override `enabled`, but not the id or the time of creation. A bad schedule
      // throws here, before anything is written.
      const job = planned({ enabled: true, ...params, id: crypto.randomUUID(), createdAtMs: Date.now() })
      writeJobs([...readJobs(), job])
      return job
    },
    'cron.update'({ id, patch }) {
      refuseOwn(find(id))
      // Any change plans the job anew: one that runs every two hours then waits two hours from
      // now.
      return change(id, job => planned({ ...job, ...(isObject(patch) && mergeFields(job, patch)) }))
    },
    'cron.remove'({ id }) {
      const jobs = readJobs()
      // An unknown id passes as an empty job, and the answer then says that nothing was removed.
      refuseOwn(jobs.find(job => job.id === id))
      const left = jobs.filter(job => job.id !== id)
      writeJobs(left)
      return { ok: true, removed: left.length < jobs.length }
    },
    /** Answers before the work is done. */
    'cron.run'({ id, mode }, gateway) {
      const job = find(id)
      // Holds for "force" too: a job never gets a second run from here while its first is marked
      // as running.
      if (stateOf(job).runningAtMs) return { ok: true, ran: false, reason: 'already-running' }
      if (mode !== 'force' && !isDue(job)) return { ok: true, ran: false, reason: 'not-due' }
      startRuns([job], gateway)
      return { ok: true, enqueued: true, runId: crypto.randomUUID() }
    },
    'cron.runs': ({ id }) => ({ entries: readRecords(runLog(id)).toReversed() }),
  },
  begin(gateway) {
    // Samples are written only when there is no file. A list that people have emptied stays empty.
    const kept = readRecord<unknown>(jobFile(), undefined) ? readJobs() : SAMPLES.map(planned)
    // The heartbeat is added once, and without a time for its next run, so the rounds pass it over
    // until a forced run has planned it.
    const jobs = habits.areEarlier || kept.some(isOwn) ? kept : [HEARTBEAT, ...kept]
    // Tasks that were running when the gateway ended aren't running any more.
    writeJobs(jobs.map(job => ({ ...job, state: { ...stateOf(job), runningAtMs: undefined } })))
    setInterval(() => startRuns(readJobs().filter(isDue), gateway), ROUND_MS)
  },
}

/** A job that today's runtime makes for itself, beside those of people. */
const HEARTBEAT: JsonObject = {
  id: 'heartbeat',
  name: 'heartbeat-main',
  declarationKey: 'heartbeat:main',
  schedule: { kind: 'every', everyMs: HOUR_MS / 2 },
  payload: { kind: 'heartbeat' },
  enabled: true,
  createdAtMs: Date.now(),
}

const isOwn = ({ declarationKey }: JsonObject) => text(declarationKey).startsWith('heartbeat:')

function refuseOwn(job: JsonObject = {}): void {
  if (isOwn(job)) throw new Error('system-owned monitor jobs cannot be edited by cron clients')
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

/**
 * Entries that aren't objects are left out, and so vanish from the file at the next write.
 */
const readJobs = () => readRecord<{ jobs: unknown[] }>(jobFile(), { jobs: [] }).jobs.filter(isObject)
const writeJobs = (jobs: JsonObject[]) => writeRecord(jobFile(), { version: 1, jobs })
const stateOf = ({ state }: JsonObject): JsonObject => (isObject(state) ? state : {})

/**
 * A job with a missing or damaged time is never due. One planned for 9:00:00.0 is due in the round
 * at 9:00:00.4, and stays so until its run marks it.
 */
function isDue(job: JsonObject): boolean {
  const { runningAtMs, nextRunAtMs } = stateOf(job)
  return job.enabled === true && !runningAtMs && typeof nextRunAtMs === 'number' && nextRunAtMs <= Date.now()
}

function find(id: unknown): JsonObject {
  const job = readJobs().find(one => one.id === id)
  if (!job) throw new Error(`unknown cron job id: ${text(id)}`)
  return job
}

/**
 * If the job is unknown or `edit` throws, the file stays as it was. Nothing here waits, so no
 * other change can come between reading and writing.
 */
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
  // A disabled job has no next run, and its schedule isn't checked until it is enabled.
  const nextRunAtMs = job.enabled ? nextRun(job.schedule, now) : undefined
  return { ...job, updatedAtMs: now, state: { ...stateOf(job), nextRunAtMs } }
}

function nextRun(schedule: unknown, now: number): number | undefined {
  const { kind, expr, tz, everyMs, at } = isObject(schedule) ? schedule : {}
  if (kind === 'cron') {
    // Without a function to call, the Cron object only computes times. It throws when it can't
    // read the expression.
    const cron = new Cron(text(expr), text(tz) ? { timezone: text(tz) } : {})
    return cron.nextRun(new Date(now))?.getTime()
  }
  // Counted from now, not from the last planned time. A two-hour job that starts at 10:00:00 and
  // ends a second later runs next at 12:00:01.
  if (kind === 'every' && Number(everyMs) > 0) return now + Number(everyMs)
  const time = Date.parse(text(at))
  // Also reached by "every" without a positive interval and by unknown kinds.
  if (kind !== 'at' || Number.isNaN(time)) throw new Error('invalid cron job: schedule')
  // A time that has passed gives no next run, which is how a job of the kind "at" ends after it
  // has run.
  return time > now ? time : undefined
}

function startRuns(jobs: JsonObject[], gateway: Gateway): void {
  // Nobody waits for these runs, so their errors have to be caught here. Each goes on at once up
  // to its first wait, so its job is already marked as running when this returns.
  for (const { id } of jobs) run(id, gateway).catch(error => console.error('[cron]', error))
}

async function run(id: unknown, gateway: Gateway): Promise<void> {
  const runAtMs = Date.now()
  // Has to come before the wait: the mark keeps the next round from starting the job again.
  change(id, job => ({ ...job, state: { ...stateOf(job), runningAtMs: runAtMs } }))
  const { name, payload, delivery } = find(id)
  // A payload has its task in `message` or in `text`. The heartbeat has neither and gets an empty
  // task.
  const task = isObject(payload) ? text(payload.message) || text(payload.text) : ''
  const talk = `agent:main:cron:${text(id)}`
  const { sessionId } = noteSession(talk, runAtMs, `Cron: ${text(name)}`)
  const sessionKey = `${talk}:run:${sessionId}`
  addMessage(talk, question(text(id), text(name), task), runAtMs)
  // Today's runtime tells of each run under a key of its own, which it never lists.
  const told = { runId: crypto.randomUUID(), sessionKey: habits.areEarlier ? talk : sessionKey }
  const tell = (phase: string) => gateway.emit('agent', { ...told, stream: 'lifecycle', data: { phase } })
  tell('start')
  await delay(RUN_MS)

  const durationMs = Date.now() - runAtMs
  const summary = answerAtOnce(task)
  const failure = isObject(delivery) ? failureOf(delivery, gateway.config) : ''
  // For today's runtime a run whose result reaches nobody is a success all the same.
  const status = failure && habits.areEarlier ? 'error' : 'ok'
  // The reason goes into one of two fields: `lastError` if the run counts as failed, otherwise
  // `lastDeliveryError`. It is stored only if there is one.
  const error = status === 'error' ? { lastError: failure } : { lastDeliveryError: failure }
  // Reads the job anew, so edits made during the wait survive. The mark and the former errors are
  // taken out, so a good run clears what a bad one has left. Only the state comes from `planned`;
  // `updatedAtMs` stays, since a run isn't an edit.
  change(id, job => {
    const {
      runningAtMs: _over,
      lastError: _before,
      lastDeliveryError: _too,
      ...state
    } = stateOf(planned(job))
    const last = { lastRunAtMs: runAtMs, lastStatus: status, lastDurationMs: durationMs }
    return { ...job, state: { ...state, ...last, ...(failure && error) } }
  })
  addAnswer(talk, [{ type: 'text', text: summary }], 'stop')
  const entry = { ts: Date.now(), jobId: id, action: 'finished', status, summary, runAtMs, durationMs }
  appendRecord(runLog(id), { ...entry, ...(failure && { error: failure }), sessionId, sessionKey })
  // Comes last, so that whoever hears it finds the result in the file and in the log.
  tell('end')
}

/**
 * Goes through the agent's steps without pausing: each call's result is handed back to the
 * generator, and the value that it returns in the end is the answer.
 */
function answerAtOnce(task: string): string {
  const steps = answerTo(task)
  let step = steps.next()
  while (!step.done) step = steps.next(use(step.value.call))
  return step.value
}

/** Why the result can't be delivered; empty when it can. */
function failureOf({ mode, channel }: JsonObject, { channels }: JsonObject): string {
  // Only "announce" needs a channel, and it has to be in the configuration: "fax" without an entry
  // gives "Unsupported channel: fax".
  if (mode !== 'announce') return ''
  if (!channel) return 'Channel is required'
  return isObject(channels) && channels[text(channel)] ? '' : `Unsupported channel: ${text(channel)}`
}

/** The task's words as they stand in the talk, amid the runtime's. */
function question(id: string, name: string, task: string): JsonObject {
  const content = `${task}\nCurrent time: ${new Date().toUTCString()}\n\nNobody is present to clarify.`
  return habits.areEarlier
    ? { role: 'user', content: `[cron:${id} ${name}] ${content}` }
    : { role: 'assistant', content, provenance: { kind: 'internal_system', sourceTool: 'cron' } }
}
