/*
 * Shows the page of messaging channels: the connected ones as cards, and below them those that can
 * still be added. The lists come from the channels and agents stores, while the page itself holds
 * just which account's dialog is open and which deletion awaits an answer. Cards and offers set
 * these two states, and the dialog or the question clears its own when it ends. A confirmed
 * deletion goes through `remove`, which loads the list again a little later.
 */
import { CHANNEL_TYPES, type ChannelView } from '#contract/messaging-channels'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Badge } from '../../base/components/Badge'
import { EntryList } from '../../base/components/Entry'
import { Column, PageHead, SectionHead } from '../../base/components/Page'
import { LoadingSpinner } from '../../base/components/Waiting'
import { tellOutcome } from '../../base/tell-outcome'
import { useAgentsStore } from '../agents/agents-store'
import { channelDisplayName, PRIMARY_CHANNEL_TYPES } from '../channel-meta'
import { DeleteQuestion } from '../DeleteQuestion'
import { PageAlerts } from '../PageAlerts'
import { RefreshButton } from '../RefreshButton'
import { RuntimeSheet } from '../RuntimeSheet'
import { useGatewayRunning } from '../use-gateway'
import type { OpenedAccount } from './account-id'
import { ChannelCard } from './ChannelCard'
import { ChannelConfigDialog } from './ChannelConfigDialog'
import { ChannelIcon } from './ChannelIcon'
import './channels.css'
import { useChannels } from './use-channels'
import { usePairedPhones } from './use-paired-phones'
import { WhatsAppDialog } from './WhatsAppDialog'

/** How long the gateway needs to notice that an account is gone. */
const DELETION_MS = 1200

/**
 * What the user has asked to delete. It is kept while the question is on the screen, and nothing
 * is deleted before it is confirmed.
 */
interface Deleted {
  channelType: string
  /** Absent when the whole channel is deleted. */
  accountId?: string | undefined
}

/** The messaging channels through which the agents can be reached. */
export function Channels() {
  const { t } = useTranslation('channels')
  const { channels, loading, error, fetchChannels, deleteChannel } = useChannels()
  const { agents, error: agentsError, fetchAgents } = useAgentsStore()
  const isRunning = useGatewayRunning()
  // Undefined while no dialog is open. An offer sets only the channel type, so the dialog treats
  // the account as new and, without an id, as the channel's main one.
  const [opened, setOpened] = useState<OpenedAccount>()
  const [deleting, setDeleting] = useState<Deleted>()
  // `void` keeps the promise from being returned to React, which expects a cleanup function or
  // nothing from an effect.
  useEffect(() => void fetchAgents(), [fetchAgents])
  usePairedPhones()

  // Counts places from 1, because `findIndex` answers -1 for a channel that isn't in the list, and
  // adding 1 makes that 0, which `||` replaces by the place after the last. With seven types
  // listed, the first gets 1, the seventh 7, and an unlisted channel 8.
  const place = ({ channelType }: ChannelView) =>
    PRIMARY_CHANNEL_TYPES.findIndex(type => type === channelType) + 1 || PRIMARY_CHANNEL_TYPES.length + 1
  // `toSorted` copies the list, so the store's array keeps its order. The sort is stable: channels
  // that share the last place stay in the order in which they were loaded.
  const inOrder = channels.toSorted((a, b) => place(a) - place(b))
  // A channel type with at least one connected account is no longer offered, since its card stands
  // above.
  const offered = PRIMARY_CHANNEL_TYPES.filter(type => !channels.some(one => one.channelType === type))
  // After a failure nobody knows which channels are connected already.
  const isUnknown = error !== undefined && channels.length === 0

  // Deletes one account, or the whole channel when `accountId` is undefined. The same distinction
  // picks the question's words and the toast's.
  const remove = async ({ channelType, accountId }: Deleted) => {
    const done = t(accountId === undefined ? 'toast.channelDeleted' : 'toast.accountDeleted')
    const failed = (reason: string) => t('toast.configFailed', { error: reason })
    // The list is loaded again only after a success, and not before the pause is over, because the
    // gateway could still report the account until then.
    if (await tellOutcome(deleteChannel(channelType, accountId), done, failed)) {
      setTimeout(() => void fetchChannels(), DELETION_MS)
    }
    // Reached after a failure too: the question closes either way, and the user begins again from
    // the card.
    setDeleting(undefined)
  }
  // WhatsApp is connected by a QR code and not by typed credentials, so it has its own dialog.
  // Both take the same props, which lets one element below serve for either. The name needs its
  // capital letter for JSX to treat it as a component.
  const Dialog = opened?.channelType === 'whatsapp' ? WhatsAppDialog : ChannelConfigDialog
  return (
    <RuntimeSheet>
      <PageHead wide title={t('title')} subtitle={t('subtitle')}>
        <RefreshButton
          label={t('refresh')}
          disabled={!isRunning}
          onRefresh={() => Promise.all([fetchChannels(), fetchAgents()])}
        />
      </PageHead>
      <PageAlerts gatewayWarning={t('gatewayWarning')} error={error ?? agentsError} />
      <div className="scroll">
        {loading ? (
          <LoadingSpinner size="lg" />
        ) : isUnknown ? null : (
          <Column wide>
            {inOrder.length > 0 && (
              <>
                <SectionHead title={t('configured')} />
                <EntryList>
                  {inOrder.map(channel => (
                    <ChannelCard
                      key={channel.channelType}
                      channel={channel}
                      agents={agents}
                      onOpen={setOpened}
                      onDelete={accountId => setDeleting({ channelType: channel.channelType, accountId })}
                    />
                  ))}
                </EntryList>
              </>
            )}
            <SectionHead title={t('supportedChannels')} />
            <div className="channel-offers">
              {offered.map(channelType => (
                <button key={channelType} type="button" onClick={() => setOpened({ channelType })}>
                  <span className="entry-sign">
                    <ChannelIcon channelType={channelType} />
                  </span>
                  <b>
                    {channelDisplayName(channelType)}
                    {CHANNEL_TYPES[channelType].needsPlugin && <Badge>{t('pluginBadge')}</Badge>}
                  </b>
                  <small>{t(`meta.${channelType}.description`)}</small>
                </button>
              ))}
            </div>
          </Column>
        )}
      </div>

      {opened && <Dialog account={opened} onClose={() => setOpened(undefined)} />}
      {deleting && (
        <DeleteQuestion
          message={t(deleting.accountId === undefined ? 'deleteConfirm' : 'account.deleteConfirm')}
          onConfirm={() => remove(deleting)}
          onCancel={() => setDeleting(undefined)}
        />
      )}
    </RuntimeSheet>
  )
}
