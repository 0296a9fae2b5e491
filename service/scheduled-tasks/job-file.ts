import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { CronJobView } from '#contract/scheduled-tasks'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { transformCronJob } from './cron-job-view'
import { listCronJobs, readCronJobs, type Gateway } from './cron-jobs'

const LIST_TIMEOUT_MS = 8000

/** The jobs that the gateway lists. When it can't, those in the runtime's file, marked by `_fromFallback`. */
export async function listCronJobsEvenOffline(
  gateway: Gateway,
): Promise<(CronJobView & { _fromFallback?: true })[]> {
  try {
    return await listCronJobs(gateway, LIST_TIMEOUT_MS)
  } catch (error) {
    const written = await readJobFile()
    // An empty list would say that there are no jobs.
    if (written === undefined) throw error
    return readCronJobs(written).map(job => ({ ...transformCronJob(job), _fromFallback: true }))
  }
}

/** Undefined when the file can't be read. A missing file is an empty list: there has never been a job. */
async function readJobFile(): Promise<unknown> {
  try {
    return JSON.parse(await readFile(join(getOpenClawConfigDir(), 'cron', 'cron.json'), 'utf8'))
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? [] : undefined
  }
}
