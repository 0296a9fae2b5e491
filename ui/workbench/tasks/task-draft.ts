import type { CronDelivery, CronJobInput, CronJobView } from '#contract/scheduled-tasks'
import { isDeliveryChannelSupported, type DeliveryDraft } from './delivery'
import { expressionOf } from './schedules'

const DAILY_AT_9 = '0 9 * * *'

/** A task as its form holds it. */
export interface TaskDraft {
  name: string
  message: string
  /** Undefined as long as a task keeps a schedule that isn't a cron expression. */
  preset: string | undefined
  /** The user's own expression, which counts while `isCustom`. */
  expression: string
  isCustom: boolean
  enabled: boolean
  delivery: DeliveryDraft
}

export function draftOf(job?: CronJobView): TaskDraft {
  const { mode, channel = '', to = '', accountId = '' } = job?.delivery ?? {}
  return {
    name: job?.name ?? '',
    message: job?.message ?? '',
    preset: job ? expressionOf(job.schedule) : DAILY_AT_9,
    expression: '',
    isCustom: false,
    enabled: job?.enabled ?? true,
    delivery: { mode: mode === 'announce' ? mode : 'none', channel, to, accountId },
  }
}

export const scheduleOf = ({ isCustom, expression, preset }: TaskDraft) => (isCustom ? expression : preset)

/**
 * The whole task if it is new. For an existing `job`, only what the user has changed: the runtime knows more of the
 * task than the form shows.
 */
export function inputOf(draft: TaskDraft, delivery: CronDelivery, job?: CronJobView): CronJobInput {
  const before = job && draftOf(job)
  const schedule = scheduleOf(draft)
  const hasNewDelivery = JSON.stringify(draft.delivery) !== JSON.stringify(before?.delivery)
  return {
    ...(draft.name !== before?.name && { name: draft.name.trim() }),
    ...(draft.message !== before?.message && { message: draft.message.trim() }),
    ...(schedule !== undefined &&
      schedule !== before?.preset && { schedule: withExpression(schedule, job?.schedule) }),
    ...(hasNewDelivery && { delivery }),
    ...(draft.enabled !== before?.enabled && { enabled: draft.enabled }),
  }
}

/** A cron schedule in the runtime says more than its expression, such as the time zone. */
function withExpression(expr: string, before: unknown): string | object {
  const isRecord = typeof before === 'object' && expressionOf(before) !== undefined
  return isRecord ? { ...before, expr } : expr
}

/** The field that keeps a task from being saved. Only what `input` names is checked, so odd tasks can be renamed. */
export function findFault({ name, message, schedule, delivery }: CronJobInput) {
  if (name === '') return 'name'
  if (message === '') return 'message'
  if (expressionOf(schedule)?.trim() === '') return 'schedule'
  if (delivery?.mode !== 'announce') return undefined
  if (!delivery.channel || !isDeliveryChannelSupported(delivery.channel)) return 'channel'
  return delivery.to ? undefined : 'recipient'
}

export type FaultyField = ReturnType<typeof findFault>
