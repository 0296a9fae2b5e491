import { addSessionSteps } from '../../base/cloud/session-steps'
import { apiRequest } from '../../base/host/api-request'

/** Deletes the password that was saved for the quick sign-in when its account is deleted. */
addSessionSteps({
  accountDeleted(account) {
    apiRequest('biometric:clearCredential', account?.email ?? '').catch((error: unknown) =>
      console.warn('[Account] The saved password is still there:', error),
    )
  },
})
