import { NO_MODEL, type AgentSummary } from '#contract/agents'
import type { ChannelAccountView, ChannelView } from '#contract/messaging-channels'
import type { TFunction } from 'i18next'
import { channelDisplayName } from '../channel-meta'

export interface AgentChannel {
  channelType: string
  channelName: string
  account: ChannelAccountView
  /** How people call the account. */
  label: string
}

/** The accounts that an agent answers. `t` is the translator of the agents page. */
export function agentChannels(
  agentId: string,
  channels: readonly ChannelView[],
  t: TFunction<'agents'>,
): AgentChannel[] {
  return channels.flatMap(({ channelType, accounts }) =>
    accounts
      // Bindings have their agents' ids in lower case.
      .filter(account => account.agentId === agentId.toLowerCase())
      .map(account => ({
        channelType,
        channelName: channelDisplayName(channelType),
        account,
        label:
          account.accountId === 'default'
            ? t('settingsDialog.mainAccount')
            : account.name || account.accountId,
      })),
  )
}

export const modelName = ({ modelDisplay }: AgentSummary, t: TFunction<'agents'>): string =>
  modelDisplay === NO_MODEL ? t('noModel') : modelDisplay

/** Whether the model is the one that all agents share. */
export const inheritedSuffix = (inheritedModel: boolean, t: TFunction<'agents'>): string =>
  inheritedModel ? ` (${t('inherited')})` : ''
