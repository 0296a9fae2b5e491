import type { CronDelivery } from '#contract/scheduled-tasks'
import { toOpenClawChannelType, toUiChannelType } from '../agents-channels/channel-type-names'
import { isJsonObject, textOf, trimmedText } from '../core/json-object'

/** Raised before the gateway hears of a delivery that could never be made. */
export class UnsupportedDeliveryError extends Error {}

/** A whole delivery with the runtime's channel names, out of whatever was sent or stored. */
export function normalizeCronDelivery(raw: unknown): CronDelivery {
  if (!isJsonObject(raw)) return { mode: 'none' }
  const mode = trimmedText(raw.mode) || 'none'
  const channel = toOpenClawChannelType(trimmedText(raw.channel))
  const to = trimmedText(raw.to)
  const accountId = trimmedText(raw.accountId)
  if (mode === 'announce' && !channel) return { mode: 'none' }
  return { mode, ...(channel && { channel }), ...(to && { to }), ...(accountId && { accountId }) }
}

/** The fields that a change names. An empty text removes what was there. */
export function normalizeCronDeliveryPatch(raw: unknown): Partial<CronDelivery> {
  if (!isJsonObject(raw)) return {}
  return {
    ...('mode' in raw && { mode: trimmedText(raw.mode) || 'none' }),
    ...('channel' in raw && { channel: toOpenClawChannelType(trimmedText(raw.channel)) }),
    ...('to' in raw && { to: textOf(raw.to) }),
    ...('accountId' in raw && { accountId: textOf(raw.accountId) }),
  }
}

/** Undefined for a channel that can deliver. */
export function getUnsupportedCronDeliveryError(channel: string | undefined): string | undefined {
  return channel && toUiChannelType(channel) === 'wechat'
    ? 'WeChat scheduled delivery is not supported because the plugin requires a live conversation context token.'
    : undefined
}

/** A change that names no mode may leave the job announcing. */
export function refuseUnsupportedDelivery({ mode, channel }: Partial<CronDelivery>): void {
  const error = mode === 'none' ? undefined : getUnsupportedCronDeliveryError(channel)
  if (error) throw new UnsupportedDeliveryError(error)
}
