import type { PrivacyConsentRecord } from '#contract/privacy-consent'
import { lazyJsonStore } from '../core/json-store'
import { handle } from '../core/request-channel'

const getPrivacyStore = lazyJsonStore<{ agreed: PrivacyConsentRecord | null }>('privacy', () => ({
  agreed: null,
}))

export function registerPrivacyHandlers(): void {
  const agree = (consent: PrivacyConsentRecord | null) => {
    getPrivacyStore().set('agreed', consent)
    return { success: true } as const
  }
  handle('privacy:get', () => getPrivacyStore().get('agreed'))
  handle('privacy:set', agree)
  handle('privacy:clear', () => agree(null))
}
