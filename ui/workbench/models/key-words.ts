import type { TFunction } from 'i18next'
import { errorWords } from '../../base/host/error-words'
import type { ProviderType } from './provider-catalogue'

/** The hint in an empty field for a key: how such keys begin, or words where there is no example. */
export function keyPlaceholder({ id, placeholder }: ProviderType, t: TFunction): string | undefined {
  if (id === 'ollama') return t('notRequired')
  return id === 'custom' ? t('dialog.apiKeyPlaceholder') : placeholder
}

/** The service process uses these words for most refused keys. Other messages are the provider's own. */
const REFUSED = 'Invalid API key'

export const refusalWords = (error: string | undefined, t: TFunction): string =>
  !error || error === REFUSED ? t('toast.invalidKey') : errorWords(error)
