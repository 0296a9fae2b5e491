import type { PrivacyConsentRecord } from '#contract/privacy-consent'
import { useCallback, useEffect, useRef, useState, type KeyboardEvent, type SyntheticEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { apiRequest } from '../../shell/host/api-request'
import { privacyPolicyService, type Policy } from '../../shell/cloud/privacy-service'

const RECORD_TIMEOUT_MS = 5_000
const POLICIES_TIMEOUT_MS = 8_000
/** After this long a check is taken for lost, and the next one may begin. */
const CHECK_LOST_MS = 10_000

/** Marks a control that does nothing until the user has agreed. */
export const NEEDS_CONSENT = 'pre-agree-blocked'

interface Policies {
  privacy: Policy
  agreement: Policy
}

async function fetchPolicies(): Promise<Policies> {
  const [privacy, agreement] = await Promise.all([
    privacyPolicyService.getCurrentPolicy('PRIVACY_POLICY'),
    privacyPolicyService.getCurrentPolicy('USER_AGREEMENT'),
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

const within = <T>(ms: number, work: Promise<T>): Promise<T> =>
  Promise.race([
    work,
    new Promise<never>((_, reject) => setTimeout(() => reject(new Error(`No answer within ${ms} ms`)), ms)),
  ])

/** Whether the user agrees to the current policies, and the gate that holds back what needs it. */
export function usePrivacyConsent() {
  const { t } = useTranslation('login')
  const [consent, setConsent] = useState<'unknown' | 'asked' | 'given'>('unknown')
  const [addresses, setAddresses] = useState({ privacy: '', agreement: '' })
  const policies = useRef<Policies>(undefined)
  /** The running check; one that finds another here, or none, is no longer wanted. */
  const current = useRef<{ startedAt: number }>(undefined)

  const check = useCallback(
    async (byUser: boolean) => {
      if (current.current && performance.now() - current.current.startedAt < CHECK_LOST_MS) {
        if (byUser) toast.info(t('privacy.checking'))
        return
      }
      const self = { startedAt: performance.now() }
      current.current = self

      const record = await within(RECORD_TIMEOUT_MS, apiRequest('privacy:get')).catch(() => null)
      if (current.current !== self) return
      if (record) setAddresses({ privacy: record.privacyUrl, agreement: record.agreementUrl })

      const found = await within(POLICIES_TIMEOUT_MS, fetchPolicies()).catch((error: unknown) => {
        console.warn('[Login] The current policies are unknown:', error)
      })
      if (current.current !== self) return
      current.current = undefined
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
      current.current = undefined
    }
  }, [check])

  const agree = () => {
    current.current = undefined
    setConsent('given')
    // Unless it is stored, the next start asks again.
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

  /** For the element around all that may need consent; what floats above it is included. */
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
