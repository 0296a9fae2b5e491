import type { ChannelType } from '#contract/messaging-channels'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Field, Input } from '../../base/components/Input'
import { takeFocus } from '../../base/components/take-focus'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'

/** The account that a dialog is about. */
export interface OpenedAccount {
  channelType: ChannelType
  /** Absent: the channel's main account. */
  accountId?: string
  /** The account exists already, and its stored fields are changed. */
  isStored?: boolean
  /** Only for a new account whose id the user can choose: the ids of the channel's other accounts. */
  takenIds?: readonly string[]
}

/** The account's id, and an input field for it where the user can choose it. */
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
          {...tidyWords(halfWidth, setText)}
        />
      </Field>
    ),
  }
}
