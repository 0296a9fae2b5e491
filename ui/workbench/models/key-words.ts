import type { TFunction } from 'i18next'
import { errorWords } from '../../base/host/error-words'
import type { ProviderType } from './provider-catalogue'

/** What stands in an empty field for a key: an example, or words where there is none. */
export function keyPlaceholder({ id, placeholder }: ProviderType, t: TFunction): string | undefined {
  if (id === 'ollama') return t('notRequired')
  return id === 'custom' ? t('dialog.apiKeyPlaceholder') : placeholder
}

/** The service says most refusals with these words. Others are the provider's own. */
const REFUSED = 'Invalid API key'

export const refusalWords = (error: string | undefined, t: TFunction): string =>
  !error || error === REFUSED ? t('toast.invalidKey') : errorWords(error)
