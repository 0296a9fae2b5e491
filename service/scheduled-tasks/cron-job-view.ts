import type { CronJobView } from '#contract/scheduled-tasks'
import { toUiChannelType } from '../agents-channels/channel-type-names'
import { findObject, textOf, type JsonObject } from '../core/json-object'
import { warnOnce } from '../core/warn-once'
import { normalizeCronDelivery } from './cron-delivery'

/** Turns the runtime's record of a job into ours. A damaged field counts as missing; the others are still shown. */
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
  // A run may count as successful though its result never reached the channel.
  const undelivered = textOf(state?.lastDeliveryError)
  const error = textOf(state?.lastError) || undelivered
  const duration = state?.lastDurationMs
  // The task itself succeeded. Only its delivery failed, for want of a channel, and has been switched off since.
  const isMended = deliveryMode === 'none' && error.includes('Channel is required')
  return {
    time,
    success: isMended || (state?.lastStatus === 'ok' && !undelivered),
    ...(error && !isMended && { error }),
    ...(typeof duration === 'number' && { duration }),
  }
}

/** A time as ISO text; undefined for 0, which stands for "never". */
function timeOf(milliseconds: unknown): string | undefined {
  const date = new Date(typeof milliseconds === 'number' ? milliseconds : NaN)
  return date.getTime() ? date.toISOString() : undefined
}
