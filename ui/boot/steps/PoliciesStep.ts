import { useEffect } from 'react'
import { useAuthStore } from '../../base/cloud/auth-store'
import { privacyPolicyService } from '../../base/cloud/privacy-service'

/** Tells the cloud at every start and sign-in that the signed-in user still agrees to the policies. */
export function PoliciesStep() {
  const isLoggedIn = useAuthStore(state => state.isLoggedIn)
  useEffect(() => {
    if (!isLoggedIn) return
    for (const policy of ['PRIVACY_POLICY', 'USER_AGREEMENT'] as const) {
      privacyPolicyService.agreePolicy(policy, 'APP_START').catch(() => undefined)
    }
  }, [isLoggedIn])
  return null
}
