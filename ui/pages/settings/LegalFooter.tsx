import { useTranslation } from 'react-i18next'
import { apiRequest } from '../../base/host/api-request'
import { privacyPolicyService, type PolicyType } from '../../base/cloud/privacy-service'

/** Opens the policy that is in force now, in the user's browser. */
async function openPolicy(type: PolicyType): Promise<void> {
  try {
    const { policyUrl } = await privacyPolicyService.getCurrentPolicy(type)
    if (policyUrl) await apiRequest('shell:openExternal', policyUrl)
  } catch (error) {
    console.error('openPolicy failed:', error)
  }
}

export function LegalFooter() {
  const { t } = useTranslation()
  return (
    <footer className="legal">
      <button type="button" onClick={() => void openPolicy('PRIVACY_POLICY')}>
        《{t('devices.management.footerPrivacy')}》
      </button>
      <span className="divider" />
      <button type="button" onClick={() => void openPolicy('USER_AGREEMENT')}>
        《{t('devices.management.footerTerms')}》
      </button>
      <span className="divider" />
      <span>{t('settings:appearance.customerService')}</span>
    </footer>
  )
}
