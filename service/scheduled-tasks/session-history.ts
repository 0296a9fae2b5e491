import { join } from 'node:path'
import type { CronHistoryMessage } from '#contract/scheduled-tasks'
import { findObject, objectsIn, parseJsonObject, type JsonObject } from '../core/json-object'
import { readTextFile } from '../core/stat-file'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { readRuntimeFileOrEmpty } from '../runtime-files/openclaw-config'
import { findSessionEntry, getSessionsDir } from '../runtime-files/session-index'
import { fetchCronJobs, type Gateway } from './cron-jobs'
import { buildCronSessionFallbackMessages } from './history-messages'
import type { CronSessionRef } from './session-key'

const TIMEOUT_MS = 8000
/** The latest runs. The gateway tells no more at a time. */
const MOST_RUNS = 200

/** The history of a scheduled task's talk that has no transcript, built from what else is known of the task. */
export async function readCronSessionHistory(
  gateway: Gateway,
  sessionKey: string,
  ref: CronSessionRef,
  limit: number,
): Promise<CronHistoryMessage[]> {
  const [jobs, runs, entry] = await Promise.all([
    // Without the gateway the runtime's files tell enough, if it has any.
    fetchCronJobs(gateway, TIMEOUT_MS).catch(() => []),
    readCronRuns(gateway, ref.jobId),
    readSessionStoreEntry(ref.agentId, sessionKey),
  ])
  const job = jobs.find(({ id }) => id === ref.jobId)
  return buildCronSessionFallbackMessages({ sessionKey, ref, job, runs, entry }).slice(-limit)
}

/** The finished runs of a job, as the gateway tells them or as they stand in the runtime's log. */
async function readCronRuns(gateway: Gateway, jobId: string): Promise<JsonObject[]> {
  const runs = await gateway.rpc('cron.runs', { id: jobId, limit: MOST_RUNS }, TIMEOUT_MS).then(
    answer => findObject(answer)?.entries,
    () => readCronRunLog(jobId),
  )
  return objectsIn(runs).filter(
    ({ jobId: owner, action }) => owner === jobId && (!action || action === 'finished'),
  )
}

/** Broken lines are undefined. */
async function readCronRunLog(jobId: string) {
  const path = join(getOpenClawConfigDir(), 'cron', 'runs', `${jobId}.jsonl`)
  const log = await readTextFile(path).catch(() => '')
  return log.split('\n').map(parseJsonObject)
}

async function readSessionStoreEntry(agentId: string, sessionKey: string): Promise<JsonObject | undefined> {
  const index = await readRuntimeFileOrEmpty(join(getSessionsDir(agentId), 'sessions.json'))
  return findObject(findSessionEntry(index, sessionKey))
}
