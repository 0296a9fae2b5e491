/*
 * Registers an account with address, password and mailed code, then signs the user in with the
 * token that comes back. The three values live here, and the fields only report changes. Address
 * and password must be filled in and acceptable before a code can be asked for; the code then
 * completes the form. A refused registration may still end in a sign-in, by way of signInDespite.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { authApi, CaptchaEntrance } from '../../base/cloud/auth-api'
import { Button } from '../../base/components/Button'
import { takeFocus } from '../../base/components/take-focus'
import { useBusy } from '../../base/components/use-busy'
import { acceptEmail, acceptPassword, acceptProof } from './accept'
import { asciiOnly } from './email-address'
import { EmailCodeField, isComplete, NO_PROOF } from './EmailCodeField'
import { EmailInput } from './EmailInput'
import { EntryForm } from './EntryForm'
import { finishSignIn } from './finish-sign-in'
import { LoginCard } from './LoginCard'
import { PasswordField } from './PasswordField'
import { NEEDS_CONSENT } from './privacy-consent'
import { signInDespite } from './sign-in-despite'

/**
 * Like CODE_REFUSED, a refusal code that signInDespite is told to look for.
 */
const ADDRESS_TAKEN = 10002
/** The code is wrong, or was used before. */
const CODE_REFUSED = 10005

export function RegisterScreen({ onSignIn }: { onSignIn: () => void }) {
  const { t } = useTranslation('login', { keyPrefix: 'register' })
  const [email, setEmail] = useState('')
  const [password, setPassword] = useState('')
  const [proof, setProof] = useState(NO_PROOF)
  const [busy, run] = useBusy()
  // Holds back both buttons, the one that sends a code and the one that registers.
  const incomplete = email === '' || password === ''

  const register = () => {
    // The code is checked before the password, and the first refusal ends it: with the code "123",
    // 3 of 4 digits, only the toast about the code appears.
    if (!acceptProof(proof, 'register') || !acceptPassword(password)) return
    void run(async () => {
      // Both paths must yield an accessToken: the registration itself, or signInDespite with the
      // same address and password. If the latter rejects too, finishSignIn is not reached.
      const { accessToken } = await authApi
        .registerByEmail({ email, password, ...proof })
        .catch(refusal => signInDespite(refusal, [ADDRESS_TAKEN, CODE_REFUSED], { email, password }))
      await finishSignIn(email, accessToken, t('toast.registerSuccess'))
    })
  }
  return (
    <LoginCard title={t('title')} question={t('hasAccount')} link={t('loginNow')} onLink={onSignIn}>
      <EntryForm onEnter={register}>
        <EmailInput
          ref={takeFocus}
          placeholder={t('emailPlaceholder')}
          value={email}
          tidy={asciiOnly}
          onChange={setEmail}
        />
        <PasswordField
          isNew
          value={password}
          onChange={setPassword}
          label={t('passwordLabel')}
          placeholder={t('passwordPlaceholder')}
        />
        <EmailCodeField
          entrance={CaptchaEntrance.REGISTER}
          email={email}
          disabled={incomplete}
          mayAsk={() => acceptEmail(email, 'register') && acceptPassword(password)}
          proof={proof}
          onChange={setProof}
        />
        <Button
          className={NEEDS_CONSENT}
          busy={busy}
          busyText={t('registering')}
          disabled={incomplete || !isComplete(proof)}
          onClick={register}
        >
          {t('registerButton')}
        </Button>
      </EntryForm>
    </LoginCard>
  )
}
