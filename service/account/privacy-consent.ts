/*
 * Keeps one privacy consent record in a JSON store whose default is null, so reading gives null
 * until a consent has been saved.
 */
import type { PrivacyConsentRecord } from '#contract/privacy-consent'
import { lazyJsonStore } from '../core/json-store'

const getPrivacyStore = lazyJsonStore<{ agreed: PrivacyConsentRecord | null }>('privacy', () => ({
  agreed: null,
}))

export const getPrivacyConsent = (): PrivacyConsentRecord | null => getPrivacyStore().get('agreed')

/** Null withdraws the consent. */
export const savePrivacyConsent = (consent: PrivacyConsentRecord | null): void =>
  getPrivacyStore().set('agreed', consent)
