import type { ChannelType } from '#contract/messaging-channels'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Field, Input } from '../../base/components/Input'
import { takeFocus } from '../../base/components/take-focus'

/** The account that a dialog is about. */
export interface OpenedAccount {
  channelType: ChannelType
  /** Absent: the channel's main account. */
  accountId?: string
  /** There is a configuration to change. */
  isStored?: boolean
  /** Beside these a new one is made, whose id the user can change. */
  takenIds?: readonly string[]
}

/** The id of an account, and its field where the user chooses it. */
export function useAccountId({ accountId, takenIds }: OpenedAccount) {
  const { t } = useTranslation('channels')
  const [text, setText] = useState(accountId ?? '')
  const id = text.trim()
  const isTaken = takenIds?.includes(id)
  return {
    accountId: id || undefined,
    isUsable: !takenIds || (id !== '' && !isTaken),
    field: takenIds && (
      <Field
        inMargin
        label={t('account.customIdLabel')}
        error={isTaken && t('account.accountIdExists', { accountId: id })}
        hint={t('account.customIdHint')}
      >
        <Input
          ref={takeFocus}
          value={text}
          placeholder={t('account.customIdPlaceholder')}
          onChange={event => setText(event.target.value)}
        />
      </Field>
    ),
  }
}
