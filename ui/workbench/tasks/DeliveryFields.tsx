import type { DeliveryTargetOption } from '#contract/scheduled-tasks'
import { ChevronDown } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { ChoiceMenu } from '../../base/components/ChoiceMenu'
import { Field, Input } from '../../base/components/Input'
import { PickerField } from '../../base/components/Picker'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { errorWords } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { channelDisplayName } from '../channel-meta'
import { accountDisplayName } from '../channels/account-name'
import { useChannelsStore } from '../channels/channels-store'
import { isDeliveryChannelSupported, type deliveryOptions, type DeliveryDraft } from './delivery'
import type { FaultyField } from './task-draft'

/** Fields for the channel through which a task's result is sent, and for the recipient. */
export function DeliveryFields({
  draft,
  options: { groups, group, accountId },
  fault,
  onChange,
}: {
  draft: DeliveryDraft
  options: ReturnType<typeof deliveryOptions>
  fault: FaultyField
  onChange: (changes: Partial<DeliveryDraft>) => void
}) {
  const { t } = useTranslation('cron', { keyPrefix: 'dialog' })
  const { t: tCron } = useTranslation('cron')
  const { t: tChannels } = useTranslation('channels')
  const channel = group?.channelType ?? ''
  const isUnsupported = channel !== '' && !isDeliveryChannelSupported(channel)
  const { loading, error } = useChannelsStore()
  const recipients = useRecipients(isUnsupported ? '' : channel, accountId)

  const channelError = () => {
    if (!isUnsupported) return !group && fault === 'channel' && tCron('toast.channelRequired')
    if (channel === 'wechat') return t('deliveryChannelUnsupported')
    return tCron('toast.deliveryChannelUnsupported', { channel: channelDisplayName(channel) })
  }
  const account = group?.accounts.find(one => one.accountId === group.defaultAccountId)
  const defaultAccount = account ? accountDisplayName(account, tChannels) : group?.defaultAccountId
  const channelHint = () => {
    if (group)
      return (
        accountId === group.defaultAccountId && t('deliveryDefaultAccountHint', { account: defaultAccount })
      )
    if (error) return errorWords(error)
    return !loading && t('noChannels')
  }
  return (
    <div className="field-grid">
      <PickerField
        label={t('deliveryChannel')}
        error={channelError()}
        hint={channelHint()}
        placeholder={t('selectChannel')}
        disabled={groups.length === 0}
        value={channel}
        options={groups.map(({ channelType: value }) => ({
          value,
          label:
            channelDisplayName(value) +
            (isDeliveryChannelSupported(value) ? '' : ` (${t('channelUnsupportedTag')})`),
        }))}
        onChange={value => onChange({ channel: value, accountId: '', to: '' })}
      />
      {group && group.accounts.length > 0 && (
        <PickerField
          label={t('deliveryAccount')}
          hint={t('deliveryAccountDesc')}
          placeholder={t('selectDeliveryAccount')}
          value={accountId}
          options={group.accounts.map(account => ({
            value: account.accountId,
            label: accountDisplayName(account, tChannels),
          }))}
          onChange={value => onChange({ accountId: value, to: '' })}
        />
      )}
      {group && (
        <div className="col-span-full">
          <Field
            label={t('deliveryTarget')}
            error={fault === 'recipient' && tCron('toast.deliveryTargetRequired')}
          >
            <Input
              value={draft.to}
              {...tidyWords(halfWidth, to => onChange({ to }))}
              after={
                recipients.length > 0 && (
                  <ChoiceMenu
                    trigger={<IconButton small icon={ChevronDown} label={t('selectDeliveryTarget')} />}
                    title={t('selectDeliveryTarget')}
                    value={draft.to}
                    options={recipients}
                    onPick={to => onChange({ to })}
                  />
                )
              }
            />
          </Field>
        </div>
      )}
    </div>
  )
}

/** The known recipients of the channel's account; none if they can't be loaded. */
function useRecipients(channelType: string, accountId: string): readonly DeliveryTargetOption[] {
  const account = `${channelType}:${accountId}`
  const [answer, setAnswer] = useState<{ account: string; targets: readonly DeliveryTargetOption[] }>()
  useEffect(() => {
    if (!channelType) return
    let isWanted = true
    callRoute('GET /api/channels/targets', {
      query: { channelType, accountId: accountId || undefined },
    }).then(
      ({ targets }) => isWanted && setAnswer({ account, targets }),
      (error: unknown) => console.warn('Failed to load channel targets:', error),
    )
    return () => void (isWanted = false)
  }, [channelType, accountId, account])
  return answer?.account === account ? answer.targets : []
}
