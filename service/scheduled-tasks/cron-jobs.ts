import { errorText } from '#contract/error-text'
import type { CronJobInput, CronJobView } from '#contract/scheduled-tasks'
import { findObject, isJsonObject, textOf, type JsonObject } from '../core/json-object'
import { warnOnce } from '../core/warn-once'
import type { GatewayManager } from '../gateway/manager'
import { normalizeCronDelivery, normalizeCronDeliveryPatch, refuseUnsupportedDelivery } from './cron-delivery'
import { transformCronJob } from './cron-job-view'
import { findJobFile, readCronJobs, readJobFile } from './job-file'

/** Scheduled tasks belong to the runtime, which keeps and runs them: its gateway is asked for everything. */
export type Gateway = Pick<GatewayManager, 'rpc'>

/** Short, since the runtime's file tells the same when its gateway hangs. */
const LIST_TIMEOUT_MS = 2000
/** For a runtime without that file. */
const ONLY_LIST_TIMEOUT_MS = 8000

/**
 * Jobs that the runtime and its plugins declare for themselves. Nobody can change them, or only until the next start.
 * People's jobs may have a declaration, too, but not in these namespaces.
 */
const OWN_JOB = /^(heartbeat|skill-collection-review|memory-core):/

export async function listCronJobs(gateway: Gateway, timeoutMs?: number): Promise<CronJobView[]> {
  const all = await fetchCronJobs(gateway, timeoutMs)
  const jobs = all.filter(({ declarationKey }) => !OWN_JOB.test(textOf(declarationKey)))
  void repairDeliveries(gateway, jobs.filter(announcesNowhere))
  return jobs.map(transformCronJob)
}

/**
 * The jobs that the gateway lists. When it can't, those in the runtime's file, marked by `_fromFallback`. Rejects when
 * there is no such file: nobody knows then whether there are jobs.
 */
export async function listCronJobsEvenOffline(
  gateway: Gateway,
): Promise<(CronJobView & { _fromFallback?: true })[]> {
  try {
    return await listCronJobs(gateway, findJobFile() ? LIST_TIMEOUT_MS : ONLY_LIST_TIMEOUT_MS)
  } catch (error) {
    const jobs = await readJobFile()
    if (!jobs) throw error
    return jobs.map(job => ({ ...transformCronJob(job), _fromFallback: true }))
  }
}

/** The runtime's own records of all jobs, including those that are switched off. */
export async function fetchCronJobs(gateway: Gateway, timeoutMs?: number): Promise<JsonObject[]> {
  return readCronJobs(await gateway.rpc('cron.list', { includeDisabled: true }, timeoutMs))
}

export async function createCronJob(gateway: Gateway, input: CronJobInput): Promise<unknown> {
  const delivery = normalizeCronDelivery(input.delivery)
  refuseUnsupportedDelivery(delivery)
  const job = {
    name: input.name,
    schedule: { kind: 'cron', expr: input.schedule },
    payload: { kind: 'agentTurn', message: input.message },
    enabled: input.enabled ?? true,
    wakeMode: 'next-heartbeat',
    sessionTarget: 'isolated',
    delivery,
  }
  const isMade = ({ name, createdAtMs }: JsonObject, since: number) =>
    name === job.name && Number(createdAtMs) >= since
  return viewOfAnswer(await askOnce(gateway, 'cron.add', job, isMade))
}

/** Changes only the fields of a job that the input names. */
export async function updateCronJob(gateway: Gateway, id: string, input: CronJobInput): Promise<unknown> {
  refuseUnsupportedDelivery(normalizeCronDeliveryPatch(input.delivery))
  return viewOfAnswer(await gateway.rpc('cron.update', { id, patch: buildCronUpdatePatch(input) }))
}

/** Translates the fields that the runtime has in another form. All other fields pass unchanged. */
export function buildCronUpdatePatch(input: CronJobInput): JsonObject {
  const { schedule, message, delivery, ...patch }: JsonObject = { ...input }
  if (schedule !== undefined) patch.schedule = isText(schedule) ? { kind: 'cron', expr: schedule } : schedule
  if (isText(message)) patch.payload = { kind: 'agentTurn', message }
  if (delivery !== undefined) patch.delivery = normalizeCronDeliveryPatch(delivery)
  return patch
}

const isText = (value: unknown) => typeof value === 'string'

export const deleteCronJob = (gateway: Gateway, id: unknown) => gateway.rpc('cron.remove', { id })

export const toggleCronJob = (gateway: Gateway, id: unknown, enabled: unknown) =>
  gateway.rpc('cron.update', { id, patch: { enabled } })

/**
 * Runs a job at once, even if it isn't due. The gateway may answer only when the work is done. Rejects when the gateway
 * doesn't run it, because it runs already, for instance.
 */
export async function triggerCronJob(gateway: Gateway, id: unknown): Promise<unknown> {
  const answer = await askOnce(gateway, 'cron.run', { id, mode: 'force' }, (job, since) => {
    const { runningAtMs, lastRunAtMs } = findObject(job, 'state') ?? {}
    return job.id === id && (Boolean(runningAtMs) || Number(lastRunAtMs) >= since)
  })
  const { ran, reason } = findObject(answer) ?? {}
  if (ran === false) throw new Error(textOf(reason))
  return answer
}

/**
 * Asks for something that mustn't be done twice. A time-out doesn't tell whether it is done: the runtime's own records
 * do. The answer is then the job for which `isDone` says so.
 */
async function askOnce(
  gateway: Gateway,
  method: string,
  params: object,
  isDone: (job: JsonObject, since: number) => boolean,
): Promise<unknown> {
  const since = Date.now()
  try {
    return await gateway.rpc(method, params)
  } catch (error) {
    if (!errorText(error).startsWith('RPC timeout')) throw error
    const jobs = await fetchCronJobs(gateway, LIST_TIMEOUT_MS).catch(readJobFile)
    const done = jobs?.find(job => isDone(job, since))
    if (!done) throw error
    return done
  }
}

const viewOfAnswer = (answer: unknown) => (isJsonObject(answer) ? transformCronJob(answer) : answer)

/** Whether a job announces its result without naming a channel, and therefore fails at each run. */
function announcesNowhere({ sessionTarget = 'isolated', payload, delivery }: JsonObject): boolean {
  const { mode, channel } = findObject(delivery) ?? {}
  const isAgentTurn = sessionTarget === 'isolated' && findObject(payload)?.kind === 'agentTurn'
  return isAgentTurn && mode === 'announce' && !channel
}

/** Switches the delivery of such jobs off: their results then stay in the application. */
async function repairDeliveries(gateway: Gateway, jobs: readonly JsonObject[]): Promise<void> {
  for (const { id } of jobs) {
    try {
      await gateway.rpc('cron.update', { id, patch: { delivery: { mode: 'none' } } })
    } catch (error) {
      warnOnce(`Failed to auto-repair cron job ${String(id)}: ${errorText(error)}`)
    }
  }
}
