import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { PickerField } from '../../base/components/Picker'
import { callRoute } from '../../base/host/host-api'
import { channelDisplayName } from '../channel-meta'
import { accountDisplayName } from '../channels/account-name'
import { isDeliveryChannelSupported, type deliveryOptions, type DeliveryDraft } from './delivery'

/** Fields for the channel through which a task's result is sent, and for the recipient. */
export function DeliveryFields({
  draft,
  options: { groups, group, accountId },
  onChange,
}: {
  draft: DeliveryDraft
  options: ReturnType<typeof deliveryOptions>
  onChange: (changes: Partial<DeliveryDraft>) => void
}) {
  const { t } = useTranslation('cron', { keyPrefix: 'dialog' })
  const { t: tCron } = useTranslation('cron')
  const { t: tChannels } = useTranslation('channels')
  const channel = group?.channelType ?? ''
  const isUnsupported = channel !== '' && !isDeliveryChannelSupported(channel)
  const { targets, loading } = useDeliveryTargets(isUnsupported ? '' : channel, accountId)
  const current = draft.to && { value: draft.to, label: `${t('currentTarget')} (${draft.to})` }
  const recipients = [...(current ? [current] : []), ...targets.filter(({ value }) => value !== draft.to)]

  const channelError =
    isUnsupported &&
    (channel === 'wechat'
      ? t('deliveryChannelUnsupported')
      : tCron('toast.deliveryChannelUnsupported', { channel: channelDisplayName(channel) }))
  return (
    <div className="field-grid">
      <PickerField
        label={t('deliveryChannel')}
        error={channelError}
        hint={group ? t('deliveryDefaultAccountHint', { account: group.defaultAccountId }) : t('noChannels')}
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
          <PickerField
            label={t('deliveryTarget')}
            hint={
              recipients.length > 0
                ? t('deliveryTargetDescAuto')
                : t('noDeliveryTargets', { channel: channelDisplayName(channel) })
            }
            placeholder={t(loading ? 'loadingTargets' : 'selectDeliveryTarget')}
            disabled={loading || recipients.length === 0}
            value={draft.to}
            options={recipients}
            onChange={to => onChange({ to })}
          />
        </div>
      )}
    </div>
  )
}

interface DeliveryTargetOption {
  value: string
  label: string
}

/** The recipients to whom the channel's account can write; none if they can't be loaded. */
function useDeliveryTargets(channelType: string, accountId: string) {
  const query = new URLSearchParams({ channelType, ...(accountId && { accountId }) }).toString()
  const [answer, setAnswer] = useState<{ query: string; targets: DeliveryTargetOption[] }>()
  useEffect(() => {
    if (!channelType) return
    let isWanted = true
    const take = (targets: DeliveryTargetOption[] = []) => isWanted && setAnswer({ query, targets })
    callRoute<{ targets?: DeliveryTargetOption[] }>('GET', `/api/channels/targets?${query}`).then(
      ({ targets }) => take(targets),
      (error: unknown) => {
        console.warn('Failed to load channel targets:', error)
        take()
      },
    )
    return () => void (isWanted = false)
  }, [channelType, query])
  const isAnswered = answer?.query === query
  return { targets: isAnswered ? answer.targets : [], loading: channelType !== '' && !isAnswered }
}
