import type { CronDelivery } from '#contract/scheduled-tasks'
import { toOpenClawChannelType, toUiChannelType } from '../agents-channels/channel-type-names'
import { isJsonObject, textOf, trimmedText } from '../core/json-object'

/** Raised for a delivery that could never be made, before the gateway is asked. */
export class UnsupportedDeliveryError extends Error {}

/** Makes a complete delivery, with the runtime's names for channels, from unchecked input. */
export function normalizeCronDelivery(raw: unknown): CronDelivery {
  if (!isJsonObject(raw)) return { mode: 'none' }
  const mode = trimmedText(raw.mode) || 'none'
  const channel = toOpenClawChannelType(trimmedText(raw.channel))
  const to = trimmedText(raw.to)
  const accountId = trimmedText(raw.accountId)
  if (mode === 'announce' && !channel) return { mode: 'none' }
  return { mode, ...(channel && { channel }), ...(to && { to }), ...(accountId && { accountId }) }
}

/** The fields of a delivery that a change sets. An empty text removes the former value. */
export function normalizeCronDeliveryPatch(raw: unknown): Partial<CronDelivery> {
  if (!isJsonObject(raw)) return {}
  return {
    ...('mode' in raw && { mode: trimmedText(raw.mode) || 'none' }),
    ...('channel' in raw && { channel: toOpenClawChannelType(trimmedText(raw.channel)) }),
    ...('to' in raw && { to: textOf(raw.to) }),
    ...('accountId' in raw && { accountId: textOf(raw.accountId) }),
  }
}

/** Why the results of tasks can't be delivered to a channel; undefined when they can. */
export function getUnsupportedCronDeliveryError(channel: string | undefined): string | undefined {
  return channel && toUiChannelType(channel) === 'wechat'
    ? 'WeChat scheduled delivery is not supported because the plugin requires a live conversation context token.'
    : undefined
}

/** Raises when the channel can't deliver, also without a mode: a changed job may keep its mode "announce". */
export function refuseUnsupportedDelivery({ mode, channel }: Partial<CronDelivery>): void {
  const error = mode === 'none' ? undefined : getUnsupportedCronDeliveryError(channel)
  if (error) throw new UnsupportedDeliveryError(error)
}
