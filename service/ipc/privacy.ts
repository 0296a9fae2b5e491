import type { PrivacyConsentRecord } from '#contract/privacy-consent'
import { getPrivacyConsent, savePrivacyConsent } from '../account/privacy-consent'
import { handle } from '../core/request-channel'

export function registerPrivacyHandlers(): void {
  const agree = (consent: PrivacyConsentRecord | null) => {
    savePrivacyConsent(consent)
    return { success: true } as const
  }
  handle('privacy:get', getPrivacyConsent)
  handle('privacy:set', agree)
  handle('privacy:clear', () => agree(null))
}
