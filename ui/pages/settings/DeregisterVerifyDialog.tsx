import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { CaptchaEntrance } from '../../base/cloud/auth-api'
import { tidyCaptcha, useCaptcha, useCaptchaPicture } from '../../base/cloud/use-captcha'
import { useAuthStore } from '../../base/cloud/auth-store'
import { userService } from '../../base/cloud/user-service'
import { Button } from '../../base/components/Button'
import { CaptchaPicture } from '../../base/components/CaptchaPicture'
import { Field, Input } from '../../base/components/Input'
import { digitsOf, tidyWords } from '../../base/components/tidy-words'
import { useCountdown } from '../../base/components/use-countdown'
import { useBusy } from '../../base/components/use-busy'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'

const MAX_CODE_DIGITS = 6
const MIN_CODE_DIGITS = 4
const RESEND_SECONDS = 60

/** Deletes the account after a check by mail. Cancelling doesn't stop a deletion that the cloud has been asked for. */
export function DeregisterVerifyDialog({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance.deregister' })
  const captcha = useCaptcha()
  const loadCaptcha = useCaptchaPicture(CaptchaEntrance.DELETE_USER, captcha.setCaptchaData)
  const captchaField = useRef<HTMLInputElement>(null)
  const [code, setCode] = useState('')
  const codeField = useRef<HTMLInputElement>(null)
  const [emailTicket, setEmailTicket] = useState('')
  const [countdown, setCountdown] = useCountdown()

  const [sending, runSending] = useBusy()
  const sendCode = async () => {
    if (!captcha.validate()) {
      toast.error(t('verify.toast.captchaRequired'))
      return
    }
    try {
      const sent = await userService.sendEmailCodeWithAuth({
        entrance: CaptchaEntrance.DELETE_USER,
        imageTicket: captcha.imageTicket,
        code: captcha.captchaInput,
      })
      setEmailTicket(sent.emailTicket)
      setCountdown(RESEND_SECONDS)
      toast.success(t('verify.toast.codeSent'))
      codeField.current?.focus()
      void loadCaptcha() // a picture can be used once
    } catch (error) {
      captchaField.current?.focus()
      await loadCaptcha()
      throw error
    }
  }

  const [cancelled] = useState(() => new AbortController())
  const cancel = () => {
    cancelled.abort()
    onClose()
  }
  const [deleting, runDeleting] = useBusy()
  const deleteAccount = async () => {
    if (!emailTicket) {
      toast.error(t('verify.toast.needSendCode'))
      return
    }
    if (code.length < MIN_CODE_DIGITS) {
      toast.error(t('verify.toast.emailCodeRequired'))
      return
    }
    await useAuthStore.getState().deleteAccount({ code, emailTicket }, cancelled.signal)
    onClose()
  }

  const sendLabel = () => {
    if (countdown > 0) return t('verify.countdown', { countdown })
    return t(emailTicket ? 'verify.resend' : 'verify.sendCode')
  }
  return (
    <ModalDialog
      open
      title={t('verify.title')}
      description={t('verify.desc')}
      onEscape={cancel}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={cancel}>
            {t('dialog.cancel')}
          </DialogButton>
          <DialogButton
            variant="danger"
            disabled={code === ''}
            busy={deleting}
            busyText={t('verify.submitting')}
            onClick={() => void runDeleting(deleteAccount)}
          >
            {t('verify.submit')}
          </DialogButton>
        </DialogFooter>
      }
    >
      <div className="grid gap-4">
        <Field label={t('verify.captchaLabel')}>
          <div className="code-line">
            <Input
              ref={captchaField}
              placeholder={t('verify.captchaPlaceholder')}
              aria-invalid={captcha.captchaError || undefined}
              value={captcha.captchaInput}
              {...tidyWords(tidyCaptcha, captcha.setCaptchaInput)}
            />
            <CaptchaPicture
              src={captcha.captchaText}
              label={t('verify.refreshCaptcha')}
              onRefresh={() => void loadCaptcha()}
            />
          </div>
        </Field>
        <Field label={t('verify.emailCodeLabel')}>
          <div className="code-line">
            <Input
              ref={codeField}
              inputMode="numeric"
              placeholder={t('verify.emailCodePlaceholder')}
              value={code}
              {...tidyWords(text => digitsOf(text).slice(0, MAX_CODE_DIGITS), setCode)}
            />
            <Button
              variant="soft"
              busy={sending}
              busyText={t('verify.sending')}
              disabled={countdown > 0 || captcha.captchaInput === ''}
              onClick={() => void runSending(sendCode)}
            >
              {sendLabel()}
            </Button>
          </div>
        </Field>
      </div>
    </ModalDialog>
  )
}
