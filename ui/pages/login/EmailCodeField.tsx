import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { authApi, CaptchaEntrance } from '../../base/cloud/auth-api'
import { Button } from '../../base/components/Button'
import { Input } from '../../base/components/Input'
import { useBusy } from '../../base/components/use-busy'
import { digitsOf, tidyWords } from '../../base/components/tidy-words'
import { useCountdown } from '../../base/components/use-countdown'
import { CaptchaDialog, type CaptchaAnswer } from './CaptchaDialog'

const CODE_DIGITS = 4
const RESEND_AFTER_SECONDS = 60

/** Proves that an e-mail address is the user's: the code that was sent there, and the ticket of that sending. */
export interface EmailProof {
  code: string
  emailTicket: string
}
export const NO_PROOF: EmailProof = { code: '', emailTicket: '' }

export const isComplete = ({ code }: EmailProof): boolean => code.length === CODE_DIGITS

/** The field for a code by mail, with the button that has one sent after a captcha. */
export function EmailCodeField({
  entrance,
  email,
  disabled,
  mayAsk,
  proof,
  onChange,
}: {
  entrance: CaptchaEntrance
  email: string
  /** True while other fields are empty that must be filled in before a code can be sent. */
  disabled: boolean
  /** Checks the other fields and tells the user what is wrong. */
  mayAsk: () => boolean
  proof: EmailProof
  onChange: (proof: EmailProof) => void
}) {
  const { t } = useTranslation('login')
  const texts = entrance === CaptchaEntrance.REGISTER ? 'register' : 'login'
  const [countdown, startCountdown] = useCountdown()
  const [checking, setChecking] = useState(false)
  const [sending, run] = useBusy()

  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (proof.emailTicket) field.current?.focus()
  }, [proof.emailTicket])

  const send = async (answer: CaptchaAnswer) => {
    let sent = false
    await run(async () => {
      const { emailTicket } = await authApi.sendEmailCode({ entrance, email, ...answer })
      onChange({ ...proof, emailTicket })
      startCountdown(RESEND_AFTER_SECONDS)
      toast.success(`${t(texts === 'register' ? 'register.codeStep' : 'login.codeSent')} ${email}`)
      setChecking(false)
      sent = true
    })
    return sent
  }

  return (
    <div className="mb-3 flex gap-2">
      <Input
        ref={field}
        large
        className="min-w-0 flex-1"
        value={proof.code}
        inputMode="numeric"
        autoComplete="one-time-code"
        aria-label={t(`${texts}.verifyCodeLabel`)}
        placeholder={t(`${texts}.emailCodePlaceholder`)}
        {...tidyWords(
          text => digitsOf(text).slice(0, CODE_DIGITS),
          code => onChange({ ...proof, code }),
        )}
      />
      <Button
        variant="soft"
        className="send-code"
        busy={sending}
        busyText={t(`${texts}.sending`)}
        disabled={disabled || countdown > 0}
        onClick={() => setChecking(mayAsk())}
      >
        {countdown > 0 ? t(`${texts}.resendCountdown`, { countdown }) : t(`${texts}.sendCodeButton`)}
      </Button>
      {checking && (
        <CaptchaDialog
          entrance={entrance}
          sending={sending}
          onConfirm={send}
          onClose={() => setChecking(false)}
        />
      )}
    </div>
  )
}
