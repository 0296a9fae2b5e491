import { toast } from '../../base/chrome/toast'
import { EXPIRED_TOAST, useAuthStore } from '../../base/cloud/auth-store'
import { sessionSignal } from '../../base/cloud/session-token'

/** Completes every kind of sign-in. The `welcome` is shown once the profile is loaded. */
export async function finishSignIn(email: string, accessToken: string, welcome: string): Promise<void> {
  const { login, fetchUserInfo } = useAuthStore.getState()
  toast.dismiss(EXPIRED_TOAST)
  login({ email, name: email.split('@')[0] ?? '' }, accessToken)
  const session = sessionSignal()
  await fetchUserInfo()
  if (!session.aborted) toast.success(welcome)
}
