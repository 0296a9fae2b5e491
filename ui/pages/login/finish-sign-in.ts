import { useNavigate } from 'react-router'
import { toast } from 'sonner'
import { useAuthStore } from '../../shell/cloud/auth-store'
import { sessionSignal } from '../../shell/cloud/session-token'

export type FinishSignIn = (email: string, accessToken: string, welcome?: string) => Promise<void>

/** What follows every way of signing in; the `welcome` shows once the profile is there. */
export function useFinishSignIn(onClose?: () => void): FinishSignIn {
  const navigate = useNavigate()
  return async (email, accessToken, welcome) => {
    const { isLoggedIn, login, fetchUserInfo } = useAuthStore.getState()
    if (isLoggedIn) return // a second request was faster
    login({ email, name: email.split('@')[0] ?? '' }, accessToken)
    const session = sessionSignal()
    // Before the profile is there: nobody is taken away from a page opened meanwhile.
    void navigate('/devices')
    await fetchUserInfo()
    if (session.aborted) return
    if (welcome) toast.success(welcome)
    onClose?.()
  }
}
