/** The policies a person agreed to: their addresses and the hashes of their texts. */
export interface PrivacyConsentRecord {
  privacyHash: string
  privacyUrl: string
  agreementHash: string
  agreementUrl: string
}
