import { toast } from '../../base/chrome/toast'
import { useAuthStore } from '../../base/cloud/auth-store'
import { sessionSignal } from '../../base/cloud/session-token'

/** What follows every way of signing in; the `welcome` shows once the profile is there. */
export async function finishSignIn(email: string, accessToken: string, welcome?: string): Promise<void> {
  const { login, fetchUserInfo } = useAuthStore.getState()
  login({ email, name: email.split('@')[0] ?? '' }, accessToken)
  const session = sessionSignal()
  await fetchUserInfo()
  if (welcome && !session.aborted) toast.success(welcome)
}
