import { addSessionSteps } from '../../base/cloud/session-steps'
import { apiRequest } from '../../base/host/api-request'

/** The password that was kept for the quick sign-in goes with its account. */
addSessionSteps({
  accountDeleted(account) {
    apiRequest('biometric:clearCredential', account?.email ?? '').catch((error: unknown) =>
      console.warn('[Account] The saved password is still there:', error),
    )
  },
})
