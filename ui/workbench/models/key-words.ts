import { reasonText } from '#contract/reasons'
import type { TFunction } from 'i18next'
import { errorWords } from '../../base/host/error-words'
import type { ProviderType } from './provider-catalogue'

/** The hint in an empty field for a key: how such keys begin, or words where there is no example. */
export function keyPlaceholder({ id, placeholder }: ProviderType, t: TFunction): string | undefined {
  if (id === 'ollama') return t('notRequired')
  return id === 'custom' ? t('dialog.apiKeyPlaceholder') : placeholder
}

/** Why a key was refused. An empty one is refused without a reason. */
export const refusalWords = (error = reasonText('Invalid API key')): string => errorWords(error)
