import type { DeliveryTargetOption } from '#contract/scheduled-tasks'
import { defaultAccountOf, takeSection } from '../agents-channels/channel-accounts'
import { findObject, listOf, trimmedText } from '../core/json-object'
import { readOpenClawConfig } from '../runtime-files/openclaw-config'
import { listCronJobsEvenOffline, type Gateway } from './cron-jobs'

const ANYBODY = '*'

/** Recipients for the results of tasks: those of other tasks on the same account, and those who may write to it. */
export async function listDeliveryTargets(
  gateway: Gateway,
  channelType: string,
  chosenAccountId?: string,
): Promise<DeliveryTargetOption[]> {
  const [config, jobs] = await Promise.all([
    readOpenClawConfig(),
    // While nobody knows the tasks, the account's own senders are suggested.
    listCronJobsEvenOffline(gateway).catch(() => []),
  ])
  const section = takeSection(config, channelType)
  const defaultAccountId = defaultAccountOf(section ?? {})
  const wanted = chosenAccountId || defaultAccountId
  const labels = new Map<string, string>()
  const senders = listOf(findObject(section?.accounts, wanted)?.allowFrom)
  for (const sender of senders.map(one => (typeof one === 'number' ? String(one) : trimmedText(one)))) {
    if (sender && sender !== ANYBODY) labels.set(sender, sender)
  }
  for (const { name, delivery } of jobs) {
    const { channel, to, accountId = defaultAccountId } = delivery
    if (to && channel === channelType && accountId === wanted) labels.set(to, name ? `${to} (${name})` : to)
  }
  return [...labels].map(([value, label]) => ({ value, label }))
}
