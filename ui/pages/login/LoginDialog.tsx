import { useEffect, useState } from 'react'
import { toast } from '../../base/chrome/toast'
import { ConsentDialog } from './ConsentDialog'
import './login.css'
import { usePrivacyConsent } from './privacy-consent'
import { RegisterScreen } from './RegisterScreen'
import { ResetPasswordScreen } from './ResetPasswordScreen'
import { SignInScreen } from './SignInScreen'

/** What a signed-out user sees. Each screen forgets what was typed when it is left. */
export function LoginDialog() {
  const [screen, setScreen] = useState<'login' | 'register' | 'forgotPassword'>('login')
  const { consent, addresses, agree, gate } = usePrivacyConsent()
  const toSignIn = () => setScreen('login')
  useEffect(endOwnErrors, [])
  return (
    <main className="login" {...gate}>
      {screen === 'login' && (
        <SignInScreen
          consented={consent === 'given'}
          onRegister={() => setScreen('register')}
          onForgotPassword={() => setScreen('forgotPassword')}
        />
      )}
      {screen === 'register' && <RegisterScreen onSignIn={toSignIn} />}
      {screen === 'forgotPassword' && <ResetPasswordScreen onSignIn={toSignIn} />}
      {consent === 'asked' && <ConsentDialog addresses={addresses} onAgree={agree} />}
    </main>
  )
}

/** Has the errors that this page shows end with it: beside the welcome, one of an earlier try would contradict it. */
function endOwnErrors(): () => void {
  const earlier = toast.getToasts().map(({ id }) => id)
  return () => {
    for (const shown of toast.getToasts())
      if ('type' in shown && shown.type === 'error' && !earlier.includes(shown.id)) toast.dismiss(shown.id)
  }
}
