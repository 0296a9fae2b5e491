import { NO_MODEL, type AgentSummary } from '#contract/agents'
import type { ChannelAccountView, ChannelView } from '#contract/messaging-channels'
import type { TFunction } from 'i18next'
import { channelDisplayName } from '../channel-meta'

export interface AgentChannel {
  channelType: string
  channelName: string
  account: ChannelAccountView
  /** The account's name on the page. */
  label: string
}

/** The channel accounts that an agent answers. `t` is the translator of the agents page. */
export function agentChannels(
  agentId: string,
  channels: readonly ChannelView[],
  t: TFunction<'agents'>,
): AgentChannel[] {
  return channels.flatMap(({ channelType, accounts }) =>
    accounts
      // Bindings hold the ids of agents in lower case.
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

/** Says that the agent uses the model that is set for all agents. */
export const inheritedSuffix = (inheritedModel: boolean, t: TFunction<'agents'>): string =>
  inheritedModel ? ` (${t('inherited')})` : ''
