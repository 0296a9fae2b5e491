import { join } from 'node:path'
import type { CronHistoryMessage } from '#contract/scheduled-tasks'
import { findObject, parseJsonObject, type JsonObject } from '../core/json-object'
import { readTextFile } from '../core/stat-file'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { readRuntimeFileOrEmpty } from '../runtime-files/openclaw-config'
import { findSessionEntry, getSessionsDir } from '../runtime-files/session-index'
import { fetchCronJobs, type Gateway } from './cron-jobs'
import { buildCronSessionFallbackMessages } from './history-messages'
import type { CronSessionRef } from './session-key'

const LIST_TIMEOUT_MS = 8000

/** The history of a scheduled task's talk that has no transcript, built from what else is known of the task. */
export async function readCronSessionHistory(
  gateway: Gateway,
  sessionKey: string,
  ref: CronSessionRef,
  limit: number,
): Promise<CronHistoryMessage[]> {
  const [jobs, runs, entry] = await Promise.all([
    // Without the gateway the runtime's files tell enough.
    fetchCronJobs(gateway, LIST_TIMEOUT_MS).catch(() => []),
    readCronRunLog(ref.jobId),
    readSessionStoreEntry(ref.agentId, sessionKey),
  ])
  const job = jobs.find(({ id }) => id === ref.jobId)
  return buildCronSessionFallbackMessages({ sessionKey, ref, job, runs, entry }).slice(-limit)
}

/** The finished runs of a job, in the order of its log. Broken lines are left out. */
async function readCronRunLog(jobId: string): Promise<JsonObject[]> {
  const path = join(getOpenClawConfigDir(), 'cron', 'runs', `${jobId}.jsonl`)
  const log = await readTextFile(path).catch(() => '')
  return log
    .split('\n')
    .map(parseJsonObject)
    .filter(record => record !== undefined)
    .filter(({ jobId: owner, action }) => owner === jobId && (!action || action === 'finished'))
}

async function readSessionStoreEntry(agentId: string, sessionKey: string): Promise<JsonObject | undefined> {
  const index = await readRuntimeFileOrEmpty(join(getSessionsDir(agentId), 'sessions.json'))
  return findObject(findSessionEntry(index, sessionKey))
}
