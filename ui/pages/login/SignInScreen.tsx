/*
 * Signs a user in by password or by mailed code, on two tabs of one card. Both ways obtain an
 * access token and end in finishSignIn. The password form can also start a quick sign-in, which
 * this screen passes on only once consent is given. Registering and resetting a password are left
 * to the parent's screens.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { authApi, CaptchaEntrance } from '../../base/cloud/auth-api'
import { Button } from '../../base/components/Button'
import { classes } from '../../base/components/classes'
import { TabList, TabPanel, Tabs } from '../../base/components/Tabs'
import { useBusy } from '../../base/components/use-busy'
import { acceptEmail, acceptPassword } from './accept'
import { EmailCodeForm } from './EmailCodeForm'
import { EmailInput } from './EmailInput'
import { EntryForm } from './EntryForm'
import { finishSignIn } from './finish-sign-in'
import { LoginCard } from './LoginCard'
import { PasswordField } from './PasswordField'
import { NEEDS_CONSENT } from './privacy-consent'
import { rememberPassword, useQuickSignIn, type QuickSignIn } from './quick-sign-in'

export function SignInScreen({
  consented,
  onRegister,
  onForgotPassword,
}: {
  /**
   * While false, the quick sign-in is withheld; when it turns true, the effect in PasswordForm
   * makes up for the missed offer.
   */
  consented: boolean
  onRegister: () => void
  onForgotPassword: () => void
}) {
  const { t } = useTranslation('login', { keyPrefix: 'login' })
  const quickSignIn = useQuickSignIn()
  const [mode, setMode] = useState<'password' | 'code'>('password')
  /** The `key` of the forms: a click on a tab, also on the open one, changes it, which empties the fields. */
  const [visit, setVisit] = useState(0)
  return (
    <LoginCard
      question={t('noAccount')}
      link={t('registerNow')}
      linkClassName={NEEDS_CONSENT}
      onLink={onRegister}
    >
      <Tabs value={mode} onChange={setMode} className="mt-6">
        <TabList
          segmented
          tabs={[
            { value: 'password', label: t('tabPassword') },
            { value: 'code', label: t('tabCode') },
          ]}
          onClick={() => setVisit(visit + 1)}
        />
        <TabPanel value="password">
          <PasswordForm
            key={visit}
            quickSignIn={consented ? quickSignIn : undefined}
            onForgotPassword={onForgotPassword}
          />
        </TabPanel>
        <TabPanel value="code">
          <EmailCodeForm
            key={visit}
            entrance={CaptchaEntrance.LOGIN}
            label={t('loginButton')}
            busyLabel={t('loggingIn')}
            onProven={async (email, proof) => {
              // A rejected login skips finishSignIn. No password is known on this path, so none is
              // remembered.
              const { accessToken } = await authApi.loginByEmailCode({ email, ...proof })
              await finishSignIn(email, accessToken, t('toast.loginSuccess'))
            }}
          />
        </TabPanel>
      </Tabs>
    </LoginCard>
  )
}

/**
 * Holds the address and password and offers two ways in: signIn with what was typed, or the quick
 * sign-in while nothing has been typed. Both are given the same run, and so share one busy state.
 */
function PasswordForm({
  quickSignIn,
  onForgotPassword,
}: {
  /** Offered while the e-mail field has the focus and both fields are empty. */
  quickSignIn: QuickSignIn | undefined
  onForgotPassword: () => void
}) {
  const { t } = useTranslation('login', { keyPrefix: 'login' })
  const [email, setEmail] = useState('')
  const [password, setPassword] = useState('')
  const emailField = useRef<HTMLInputElement>(null)
  const [busy, run] = useBusy()

  const offerQuickSignIn = () => {
    // On the field's own focus event this is true anyway; the check matters for the late call from
    // the effect, when the focus may be elsewhere.
    const hasFocus = document.activeElement === emailField.current
    // Spaces alone count as empty in the address but not in the password.
    if (hasFocus && email.trim() === '' && password === '') void quickSignIn?.(run)
  }
  // The user may have gone to the field before it was known whether a quick sign-in is possible.
  const offerLate = useEffectEvent(offerQuickSignIn)
  // The effect depends on this boolean, not on the function, so a new function on a later render
  // does not repeat the offer. The effect event still reads the current fields.
  const isPossible = quickSignIn !== undefined
  useEffect(() => {
    if (isPossible) offerLate()
  }, [isPossible])

  // Empty fields get their own toasts ahead of the general checks, since Enter gets here with the
  // button disabled. An address of one space is not empty, so it passes the first line and is
  // refused by acceptEmail as invalid.
  const signIn = () => {
    if (email === '') return void toast.error(t('toast.emailRequired'))
    if (!acceptEmail(email, 'login')) return
    if (password === '') return void toast.error(t('toast.passwordRequired'))
    if (!acceptPassword(password)) return
    void run(async () => {
      const { accessToken } = await authApi.loginByEmailPassword({ email, password })
      // Only after the server has accepted the password, so a mistyped one is not remembered; the
      // sign-in goes on without waiting.
      void rememberPassword(email, password)
      await finishSignIn(email, accessToken, t('toast.loginSuccess'))
    })
  }
  return (
    <EntryForm onEnter={signIn}>
      <EmailInput ref={emailField} value={email} onChange={setEmail} onFocus={offerQuickSignIn} />
      <PasswordField
        value={password}
        onChange={setPassword}
        label={t('passwordLabel')}
        placeholder={t('passwordPlaceholder')}
        beside={
          <button type="button" className={classes('link', NEEDS_CONSENT)} onClick={onForgotPassword}>
            {t('forgotPassword')}
          </button>
        }
      />
      <Button
        className={NEEDS_CONSENT}
        busy={busy}
        busyText={t('loggingIn')}
        disabled={email === '' || password === ''}
        onClick={signIn}
      >
        {t('loginButton')}
      </Button>
    </EntryForm>
  )
}
