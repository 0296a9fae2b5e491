/*
 * Resets a forgotten password in two steps and then tries to sign the user in with the new one.
 * EmailCodeForm supplies address and code, which are exchanged for a reset ticket; that ticket
 * switches the card to NewPasswordForm, which spends it on the new password. A reset without a
 * following sign-in leads back to the sign-in screen.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { authApi, beginSignIn, CaptchaEntrance } from '../../base/cloud/auth-api'
import { userService } from '../../base/cloud/user-service'
import { Button } from '../../base/components/Button'
import { takeFocus } from '../../base/components/take-focus'
import { useBusy } from '../../base/components/use-busy'
import { acceptPassword } from './accept'
import { EmailCodeForm } from './EmailCodeForm'
import { EntryForm } from './EntryForm'
import { finishSignIn } from './finish-sign-in'
import { LoginCard } from './LoginCard'
import { PasswordField } from './PasswordField'
import { NEEDS_CONSENT } from './privacy-consent'
import { replaceRememberedPassword } from './quick-sign-in'
import { signInDespite } from './sign-in-despite'

/** First the user proves to own the address, then chooses the new password. */
export function ResetPasswordScreen({ onSignIn }: { onSignIn: () => void }) {
  const { t } = useTranslation('login', { keyPrefix: 'forgotPassword' })
  // Undefined during the first step. Address and ticket are set together, so the second form never
  // has one without the other.
  const [proven, setProven] = useState<{ email: string; resetTicket: string }>()
  return (
    <LoginCard title={t('title')} question={t('hasAccount')} link={t('loginNow')} onLink={onSignIn}>
      {proven ? (
        <NewPasswordForm {...proven} onSignIn={onSignIn} />
      ) : (
        <EmailCodeForm
          entrance={CaptchaEntrance.FORGET_PASSWORD}
          label={t('nextButton')}
          busyLabel={t('verifying')}
          onProven={async (email, proof) => {
            // If this rejects, proven stays unset and the first form remains with what was typed.
            const { resetTicket } = await userService.resetPasswordWithEmailCode({ email, ...proof })
            setProven({ email, resetTicket })
          }}
        />
      )}
    </LoginCard>
  )
}

/** The link is invalid, or was used before. */
const LINK_REFUSED = 10013

/**
 * Takes the new password twice and carries out the reset. The address is needed only for signing
 * in afterwards; the reset itself goes by the ticket.
 */
function NewPasswordForm({
  email,
  resetTicket,
  onSignIn,
}: {
  email: string
  resetTicket: string
  onSignIn: () => void
}) {
  const { t } = useTranslation('login', { keyPrefix: 'forgotPassword' })
  const [password, setPassword] = useState('')
  const [confirmation, setConfirmation] = useState('')
  const [busy, run] = useBusy()

  const reset = () => {
    if (!acceptPassword(password)) return
    // Checked again here because PasswordField judges the confirmation only when it loses the
    // focus, and Enter submits without that.
    if (confirmation !== password) return void toast.error(t('toast.passwordMismatch'))
    void run(async () => {
      // The two handlers stand side by side in one then, so signInDespite sees only a refusal of
      // the reset. A failed sign-in after a successful reset becomes undefined instead and is
      // handled below.
      const session = await userService.resetPassword({ resetTicket, password }, beginSignIn()).then(
        () => authApi.loginByEmailPassword({ email, password }).catch(() => undefined),
        refusal => signInDespite(refusal, [LINK_REFUSED], { email, password }),
      )
      // The password is changed even if this sign-in has failed: the user can sign in by hand.
      if (!session) {
        toast.success(t('toast.resetSuccess'))
        // Returns before the steps that need a session, so nothing is remembered and finishSignIn
        // is not called.
        return onSignIn()
      }
      // Reached only with a session, so the new password has just worked. It is not awaited:
      // signing in does not wait for it.
      void replaceRememberedPassword(email, password)
      await finishSignIn(email, session.accessToken, t('toast.resetSuccess'))
    })
  }
  return (
    <EntryForm onEnter={reset}>
      <PasswordField
        ref={takeFocus}
        isNew
        value={password}
        onChange={setPassword}
        label={t('newPasswordLabel')}
        placeholder={t('newPasswordPlaceholder')}
      />
      <PasswordField
        value={confirmation}
        onChange={setConfirmation}
        label={t('confirmPasswordLabel')}
        placeholder={t('confirmPasswordPlaceholder')}
        problemOf={typed => (typed === password ? undefined : t('toast.passwordMismatch'))}
      />
      <Button
        className={NEEDS_CONSENT}
        busy={busy}
        busyText={t('submitting')}
        disabled={password === '' || confirmation === ''}
        onClick={reset}
      >
        {t('resetButton')}
      </Button>
    </EntryForm>
  )
}
