import type { ChannelAccountView } from '#contract/messaging-channels'
import type { TFunction } from 'i18next'

/** `t` is the translator of the channels page. */
export const accountDisplayName = (
  { accountId, name }: Pick<ChannelAccountView, 'accountId' | 'name'>,
  t: TFunction<'channels'>,
): string => (accountId === 'default' && name === accountId ? t('account.mainAccount') : name)
