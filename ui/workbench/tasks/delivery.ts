import { lookUpChannel, type ChannelView } from '#contract/messaging-channels'
import type { CronDelivery } from '#contract/scheduled-tasks'
import { CHANNEL_META } from '../channel-meta'

export const isDeliveryChannelSupported = (channelType: string): boolean =>
  lookUpChannel(CHANNEL_META, channelType)?.deliversResults ?? false

/** Where the user wants a task's result to go. Fields without a choice are empty. */
export interface DeliveryDraft {
  mode: 'none' | 'announce'
  channel: string
  to: string
  accountId: string
}

/** The channels that the user can choose from, and the chosen channel and account, or else the first ones. */
export function deliveryOptions(draft: DeliveryDraft, channels: readonly ChannelView[]) {
  const groups: Pick<ChannelView, 'channelType' | 'defaultAccountId' | 'accounts'>[] = channels.filter(
    ({ channelType }) => isDeliveryChannelSupported(channelType),
  )
  const isOf = (type: string) => (group: { channelType: string }) => group.channelType === type
  if (draft.channel && !groups.some(isOf(draft.channel))) {
    const unknown = { channelType: draft.channel, defaultAccountId: 'default', accounts: [] }
    groups.push(channels.find(isOf(draft.channel)) ?? unknown)
  }
  const group = draft.channel ? groups.find(isOf(draft.channel)) : groups[0]
  return {
    groups,
    group,
    accountId: draft.accountId || group?.defaultAccountId || group?.accounts[0]?.accountId || '',
  }
}

/** The user's choice as the task stores it. Empty fields still have to be filled in. */
export function deliveryOf(
  { mode, to }: DeliveryDraft,
  { group, accountId }: ReturnType<typeof deliveryOptions>,
): CronDelivery {
  if (mode === 'none') return { mode }
  return { mode, channel: group?.channelType ?? '', to: to.trim(), ...(accountId && { accountId }) }
}
