import { useState } from 'react'
import { ConsentDialog } from './ConsentDialog'
import { useFinishSignIn } from './finish-sign-in'
import './login.css'
import { usePrivacyConsent } from './privacy-consent'
import { RegisterScreen } from './RegisterScreen'
import { ResetPasswordScreen } from './ResetPasswordScreen'
import { SignInScreen } from './SignInScreen'

/** What a signed-out user sees. Each screen forgets what was typed when it is left. */
export function LoginDialog({ onClose }: { onClose?: () => void }) {
  const [screen, setScreen] = useState<'login' | 'register' | 'forgotPassword'>('login')
  const { consent, addresses, agree, gate } = usePrivacyConsent()
  const finish = useFinishSignIn(onClose)
  const toSignIn = () => setScreen('login')
  return (
    <main className="login" {...gate}>
      {screen === 'login' && (
        <SignInScreen
          consented={consent === 'given'}
          finish={finish}
          onRegister={() => setScreen('register')}
          onForgotPassword={() => setScreen('forgotPassword')}
        />
      )}
      {screen === 'register' && <RegisterScreen finish={finish} onSignIn={toSignIn} />}
      {screen === 'forgotPassword' && <ResetPasswordScreen finish={finish} onSignIn={toSignIn} />}
      {consent === 'asked' && <ConsentDialog addresses={addresses} onAgree={agree} />}
    </main>
  )
}
