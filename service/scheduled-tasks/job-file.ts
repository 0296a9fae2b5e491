import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { CronJobView } from '#contract/scheduled-tasks'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { transformCronJob } from './cron-job-view'
import { listCronJobs, readCronJobs, type Gateway } from './cron-jobs'

const LIST_TIMEOUT_MS = 8000

/** As the gateway knows them, or else as the runtime has written them down, which is marked. */
export async function listCronJobsEvenOffline(
  gateway: Gateway,
): Promise<(CronJobView & { _fromFallback?: true })[]> {
  try {
    return await listCronJobs(gateway, LIST_TIMEOUT_MS)
  } catch (error) {
    const written = await readJobFile()
    // An empty list would say that there are none.
    if (written === undefined) throw error
    return readCronJobs(written).map(job => ({ ...transformCronJob(job), _fromFallback: true }))
  }
}

/** Undefined when it can't be read. Where there is none, there has never been a job. */
async function readJobFile(): Promise<unknown> {
  try {
    return JSON.parse(await readFile(join(getOpenClawConfigDir(), 'cron', 'cron.json'), 'utf8'))
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT' ? [] : undefined
  }
}
