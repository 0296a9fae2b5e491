/*
 * Collects an e-mail address and a mailed code, and passes both to onProven once they look
 * complete. The form owns both values; EmailCodeField reports the ticket and the digits through
 * the same setProof. What the proof is good for is up to the caller: SignInScreen signs in with
 * it, ResetPasswordScreen gets a reset ticket.
 */
import { useState } from 'react'
import { CaptchaEntrance } from '../../base/cloud/auth-api'
import { Button } from '../../base/components/Button'
import { takeFocus } from '../../base/components/take-focus'
import { useBusy } from '../../base/components/use-busy'
import { acceptEmail, acceptProof } from './accept'
import { asciiOnly } from './email-address'
import { EmailCodeField, isComplete, NO_PROOF, type EmailProof } from './EmailCodeField'
import { EmailInput } from './EmailInput'
import { EntryForm } from './EntryForm'
import { NEEDS_CONSENT } from './privacy-consent'

/** A form for an e-mail address and the code that was sent there. */
export function EmailCodeForm({
  entrance,
  label,
  busyLabel,
  onProven,
}: {
  entrance: CaptchaEntrance
  label: string
  busyLabel: string
  /**
   * Runs inside this form's run, which also drives the button's busy state.
   */
  onProven: (email: string, proof: EmailProof) => Promise<void>
}) {
  // Any entrance but LOGIN, so also FORGET_PASSWORD, takes its refusal toasts from the register
  // texts.
  const texts = entrance === CaptchaEntrance.LOGIN ? 'login' : 'register'
  const [email, setEmail] = useState('')
  const [proof, setProof] = useState(NO_PROOF)
  const [busy, run] = useBusy()

  const proceed = () => {
    // The address is checked first, and a refusal stops there, so the user gets one toast at a
    // time.
    if (acceptEmail(email, texts) && acceptProof(proof, texts)) void run(() => onProven(email, proof))
  }
  return (
    <EntryForm onEnter={proceed}>
      <EmailInput ref={takeFocus} value={email} tidy={asciiOnly} onChange={setEmail} />
      <EmailCodeField
        entrance={entrance}
        email={email}
        disabled={email === ''}
        mayAsk={() => acceptEmail(email, texts)}
        proof={proof}
        onChange={setProof}
      />
      <Button
        className={NEEDS_CONSENT}
        busy={busy}
        busyText={busyLabel}
        disabled={email === '' || !isComplete(proof)}
        onClick={proceed}
      >
        {label}
      </Button>
    </EntryForm>
  )
}
