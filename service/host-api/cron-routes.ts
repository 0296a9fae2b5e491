import type { CronJobInput } from '#contract/scheduled-tasks'
import { isJsonObject } from '../core/json-object'
import { UnsupportedDeliveryError } from '../scheduled-tasks/cron-delivery'
import {
  createCronJob,
  deleteCronJob,
  listCronJobsEvenOffline,
  toggleCronJob,
  triggerCronJob,
  updateCronJob,
} from '../scheduled-tasks/cron-jobs'
import { readCronSessionHistory } from '../scheduled-tasks/session-history'
import { parseCronSessionKey } from '../scheduled-tasks/session-key'
import { Refusal, routeGroup } from './route-group'

const LONGEST_HISTORY = 200

export const handleCronRoutes = routeGroup({
  'GET /api/cron/session-history': async ({ services, query }) => {
    const sessionKey = query.get('sessionKey')?.trim() ?? ''
    const ref = parseCronSessionKey(sessionKey)
    if (!ref) throw new Refusal(400, `Invalid cron sessionKey: ${sessionKey}`)
    const asked = Math.floor(Number(query.get('limit') || LONGEST_HISTORY))
    const limit = Number.isFinite(asked) ? Math.min(Math.max(asked, 1), LONGEST_HISTORY) : LONGEST_HISTORY
    return { messages: await readCronSessionHistory(services.gatewayManager, sessionKey, ref, limit) }
  },
  'GET /api/cron/jobs': ({ services }) => listCronJobsEvenOffline(services.gatewayManager),
  'POST /api/cron/jobs': async ({ services, readBody }) =>
    answerOf(createCronJob(services.gatewayManager, (await readBody()) as CronJobInput)),
  'PUT /api/cron/jobs/*': async ({ services, params: [id = ''], readBody }) =>
    answerOf(updateCronJob(services.gatewayManager, id, (await readBody()) as CronJobInput)),
  'DELETE /api/cron/jobs/*': ({ services, params: [id] }) =>
    answerOf(deleteCronJob(services.gatewayManager, id)),
  'POST /api/cron/toggle': async ({ services, readBody }) => {
    const { id, enabled } = await readBody()
    return answerOf(toggleCronJob(services.gatewayManager, id, enabled))
  },
  'POST /api/cron/trigger': async ({ services, readBody }) =>
    answerOf(triggerCronJob(services.gatewayManager, (await readBody()).id)),
})

/** Passes on the gateway's answer if it is a record; otherwise tells only that the work succeeded. */
async function answerOf(work: Promise<unknown>): Promise<object> {
  try {
    const answer = await work
    return isJsonObject(answer) ? answer : { success: true }
  } catch (error) {
    throw error instanceof UnsupportedDeliveryError ? new Refusal(400, error.message) : error
  }
}
