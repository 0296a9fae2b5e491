/*
 * Draws a channel with its state and its accounts, each with a picker for the agent that answers
 * it. Opening the form and deleting are passed up through callbacks, whereas the picker calls
 * bindAccount on the channels store itself and reports the result through tellOutcome. The picker
 * keeps no choice of its own: what it shows follows from the `account` and `agents` props, so a
 * new binding appears once those change.
 */
import type { AgentSummary } from '#contract/agents'
import {
  isChannelType,
  type ChannelAccountView,
  type ChannelType,
  type ChannelView,
} from '#contract/messaging-channels'
import { Trash2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { StatusDot } from '../../base/components/Badge'
import { Button, IconButton } from '../../base/components/Button'
import { Entry } from '../../base/components/Entry'
import { Picker } from '../../base/components/Picker'
import { useBusy } from '../../base/components/use-busy'
import { errorWords } from '../../base/host/error-words'
import { tellOutcome } from '../../base/tell-outcome'
import { channelDisplayName } from '../channel-meta'
import type { OpenedAccount } from './account-id'
import { accountDisplayName } from './account-name'
import { ChannelIcon } from './ChannelIcon'
import { useChannelsStore } from './channels-store'

/**
 * Gives the tone of the status dot for each channel state. The disconnected state is listed
 * although it has no tone, so that the lookup by status covers it in the types.
 */
const TONES = {
  connected: 'success',
  connecting: 'waiting',
  error: 'danger',
  disconnected: undefined,
} as const

/** A configured channel, and below it its accounts with the agents that answer them. */
export function ChannelCard({
  channel: { channelType, status, accounts },
  agents,
  onOpen,
  onDelete,
}: {
  channel: ChannelView
  agents: readonly AgentSummary[]
  onOpen: (account: OpenedAccount) => void
  /** Without an account id, deletes the whole channel. */
  onDelete: (accountId?: string) => void
}) {
  const { t } = useTranslation('channels')
  const { t: tCommon } = useTranslation()
  // Channels that only the agent runtime knows are set up elsewhere.
  const hasForm = isChannelType(channelType)
  // The type comes in as a parameter because it is known to be a ChannelType only where hasForm
  // has been checked.
  const addAccount = (type: ChannelType) => {
    // The first eight characters of a UUID are hex digits, as its first hyphen comes ninth, which
    // gives an id like "telegram-3f9a1c07". A clash is unlikely but possible, so the ids in use go
    // along as takenIds.
    const accountId = `${type}-${crypto.randomUUID().slice(0, 8)}`
    onOpen({ channelType: type, accountId, takenIds: accounts.map(account => account.accountId) })
  }
  return (
    <Entry
      sign={<ChannelIcon channelType={channelType} />}
      title={channelDisplayName(channelType)}
      heading="h3"
      mark={<StatusDot tone={TONES[status]} label={tCommon(`status.${status}`)} />}
      tools={
        <>
          <IconButton icon={Trash2} danger label={t('account.deleteChannel')} onClick={() => onDelete()} />
          {hasForm && (
            <Button small variant="soft" onClick={() => addAccount(channelType)}>
              {t('account.add')}
            </Button>
          )}
        </>
      }
      below={
        <ul className="channel-accounts">
          {accounts.map(account => (
            <li key={account.accountId}>
              <div>
                {accountDisplayName(account, t)}
                {account.lastError && (
                  <p className="entry-line text-danger-text">{errorWords(account.lastError)}</p>
                )}
              </div>
              {/* The main account is always listed. If it isn't set up, there is nothing to delete. */}
              {account.configured && (
                <IconButton
                  icon={Trash2}
                  danger
                  label={t('account.delete')}
                  onClick={() => onDelete(account.accountId)}
                />
              )}
              <AgentPicker channelType={channelType} account={account} agents={agents} />
              {hasForm && (
                <Button
                  small
                  variant="quiet"
                  onClick={() =>
                    onOpen({ channelType, accountId: account.accountId, isStored: account.configured })
                  }
                >
                  {t('account.edit')}
                </Button>
              )}
            </li>
          ))}
        </ul>
      }
    >
      <p className="entry-line">{channelType}</p>
    </Entry>
  )
}

/** Stands for "no agent" among the options: no agent can have this id. */
const NOBODY = '/'

/**
 * Chooses the agent for one account, or none. The default for agentId applies when the account has
 * no binding, which then selects the "unassigned" option.
 */
function AgentPicker({
  channelType,
  account: { accountId, agentId = NOBODY },
  agents,
}: {
  channelType: string
  account: ChannelAccountView
  agents: readonly AgentSummary[]
}) {
  const { t } = useTranslation('channels')
  // The picker is disabled while a choice is being stored, so that a second one can't overtake it.
  const [binding, bind] = useBusy()
  // The values keep the agents' own spelling, and just the comparison below lowers it: a binding
  // to "helper" finds the agent "Helper", and the picker gets "Helper", which is the value of an
  // option. NOBODY has no letters and so matches itself. A binding to an agent that isn't listed,
  // such as a deleted one, is added as an extra option under its raw id; otherwise the picker's
  // value would have no option.
  const options = [
    { value: NOBODY, label: t('account.unassigned') },
    ...agents.map(({ id, name }) => ({ value: id, label: name })),
  ]
  // Bindings hold the ids of agents in lower case.
  const known = options.find(({ value }) => value.toLowerCase() === agentId)
  // NOBODY is a value for the picker alone; the store is told '' to remove the binding. The
  // promise is returned so that `bind` can wait for the request.
  const choose = (chosen: string) =>
    tellOutcome(
      useChannelsStore.getState().bindAccount(channelType, accountId, chosen === NOBODY ? '' : chosen),
      t('toast.bindingUpdated'),
      error => t('toast.configFailed', { error }),
    )
  return (
    <div className="account-agent">
      {t('account.bindAgentLabel')}
      <Picker
        label={t('account.bindAgentLabel')}
        value={known?.value ?? agentId}
        options={known ? options : [...options, { value: agentId, label: agentId }]}
        disabled={binding}
        onChange={chosen => void bind(() => choose(chosen))}
      />
    </div>
  )
}
