import type { PrivacyConsentRecord } from '#contract/privacy-consent'
import { useCallback, useEffect, useRef, useState, type KeyboardEvent, type SyntheticEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import type { CloudJsonOptions } from '../../base/cloud/cloud-json'
import { apiRequest } from '../../base/host/api-request'
import { privacyPolicyService, type Policy } from '../../base/cloud/privacy-service'
import { pause } from '../../base/pause'

const RECORD_TIMEOUT_MS = 5_000
const POLICIES_TIMEOUT_MS = 8_000

/** Marks a control that does nothing until the user has agreed. */
export const NEEDS_CONSENT = 'pre-agree-blocked'

interface Policies {
  privacy: Policy
  agreement: Policy
}

async function fetchPolicies(options?: CloudJsonOptions): Promise<Policies> {
  const [privacy, agreement] = await Promise.all([
    privacyPolicyService.getCurrentPolicy('PRIVACY_POLICY', options),
    privacyPolicyService.getCurrentPolicy('USER_AGREEMENT', options),
  ])
  return { privacy, agreement }
}

const isAgreed = (record: PrivacyConsentRecord | null, { privacy, agreement }: Policies): boolean =>
  record?.privacyHash === privacy.contentHash && record.agreementHash === agreement.contentHash

async function storeConsent(known: Policies | undefined): Promise<void> {
  const { privacy, agreement } = known ?? (await fetchPolicies())
  await apiRequest('privacy:set', {
    privacyHash: privacy.contentHash,
    privacyUrl: privacy.policyUrl,
    agreementHash: agreement.contentHash,
    agreementUrl: agreement.policyUrl,
  })
}

/** The stored consent; null when there is none, or when the service process doesn't answer in time. */
const readConsent = (): Promise<PrivacyConsentRecord | null> =>
  Promise.race([apiRequest('privacy:get').catch(() => null), pause(RECORD_TIMEOUT_MS).then(() => null)])

/** Finds out whether the user has agreed to the current policies. Until then `gate` blocks what needs consent. */
export function usePrivacyConsent() {
  const { t } = useTranslation('login')
  const [consent, setConsent] = useState<'unknown' | 'asked' | 'given'>('unknown')
  const [addresses, setAddresses] = useState({ privacy: '', agreement: '' })
  const policies = useRef<Policies>(undefined)
  const running = useRef<AbortController>(undefined)
  const endCheck = useCallback(() => {
    running.current?.abort()
    running.current = undefined
  }, [])

  const check = useCallback(
    async (byUser: boolean) => {
      if (running.current) {
        if (byUser) toast.info(t('privacy.checking'))
        return
      }
      running.current = new AbortController()
      const { signal } = running.current

      const record = await readConsent()
      if (signal.aborted) return
      if (record) setAddresses({ privacy: record.privacyUrl, agreement: record.agreementUrl })

      const options = { signal, timeout: POLICIES_TIMEOUT_MS }
      const found = await fetchPolicies(options).catch((error: unknown) => {
        console.warn('[Login] The current policies are unknown:', error)
      })
      if (signal.aborted) return
      running.current = undefined
      if (found) {
        policies.current = found
        setAddresses({ privacy: found.privacy.policyUrl, agreement: found.agreement.policyUrl })
      } else if (byUser) toast.error(t('privacy.fetchFailed'))
      setConsent(found && isAgreed(record, found) ? 'given' : 'asked')
    },
    [t],
  )

  useEffect(() => {
    const checkAgain = () => void check(false)
    checkAgain()
    window.addEventListener('online', checkAgain)
    return () => {
      window.removeEventListener('online', checkAgain)
      endCheck()
    }
  }, [check, endCheck])

  const agree = () => {
    endCheck()
    setConsent('given')
    // If the consent can't be stored, the next start asks again.
    storeConsent(policies.current).catch((error: unknown) =>
      console.warn('[Login] Consent not stored:', error),
    )
  }

  const holdBack = (event: SyntheticEvent) => {
    event.preventDefault()
    event.stopPropagation()
    setConsent('asked')
    if (policies.current) toast.warning(t('privacy.agreeFirst'))
    else void check(true)
  }

  /** Handlers for the element around all controls that may need consent. They cover its dialogs, too. */
  const gate = consent !== 'given' && {
    onClickCapture: (event: SyntheticEvent) => {
      if (event.target instanceof Element && event.target.closest(`.${NEEDS_CONSENT}`)) holdBack(event)
    },
    onKeyDownCapture: (event: KeyboardEvent) => {
      if (event.key === 'Enter' && event.target instanceof HTMLInputElement) holdBack(event)
    },
  }

  return { consent, addresses, agree, gate }
}
