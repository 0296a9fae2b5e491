import type { CronJobView } from '#contract/scheduled-tasks'
import { toUiChannelType } from '../agents-channels/channel-type-names'
import { findObject, textOf, type JsonObject } from '../core/json-object'
import { warnOnce } from '../core/warn-once'
import { normalizeCronDelivery } from './cron-delivery'

/** A job of the runtime as everybody else sees it. A damaged field reads as missing and hides nothing else. */
export function transformCronJob(job: JsonObject): CronJobView {
  const payload = findObject(job, 'payload')
  const { channel, ...rest } = normalizeCronDelivery(job.delivery)
  const delivery = channel ? { ...rest, channel: toUiChannelType(channel) } : rest
  const id = textOf(job.id)
  const created = timeOf(job.createdAtMs)
  const updated = timeOf(job.updatedAtMs)
  if (!created || !updated) warnOnce(`Scheduled task ${id} doesn't say when it was made or changed`)
  const somewhen = created ?? updated ?? new Date(0).toISOString()
  const lastRun = lastRunOf(job, delivery.mode)
  const nextRun = timeOf(findObject(job, 'state')?.nextRunAtMs)
  return {
    id,
    name: textOf(job.name),
    message: textOf(payload?.message) || textOf(payload?.text),
    schedule: job.schedule,
    delivery,
    ...(channel && { target: targetOf(channel, rest) }),
    enabled: job.enabled !== false,
    createdAt: created ?? somewhen,
    updatedAt: updated ?? somewhen,
    ...(lastRun && { lastRun }),
    ...(nextRun && { nextRun }),
  }
}

function targetOf(channel: string, { to, accountId = channel }: { to?: string; accountId?: string }) {
  const channelType = toUiChannelType(channel)
  return { channelType, channelId: accountId, channelName: channelType, ...(to && { recipient: to }) }
}

function lastRunOf(job: JsonObject, deliveryMode: string): CronJobView['lastRun'] {
  const state = findObject(job, 'state')
  const time = timeOf(state?.lastRunAtMs)
  if (!time) return undefined
  const error = textOf(state?.lastError)
  const duration = state?.lastDurationMs
  // The task itself was done, and what could not be delivered isn't delivered any more.
  const isMended = deliveryMode === 'none' && error.includes('Channel is required')
  return {
    time,
    success: isMended || state?.lastStatus === 'ok',
    ...(error && !isMended && { error }),
    ...(typeof duration === 'number' && { duration }),
  }
}

/** 0 stands for "never". */
function timeOf(milliseconds: unknown): string | undefined {
  const date = new Date(typeof milliseconds === 'number' ? milliseconds : NaN)
  return date.getTime() ? date.toISOString() : undefined
}
