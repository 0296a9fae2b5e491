/*
 * Takes the letters the user reads from a picture and hands them, with that picture's ticket, to
 * the parent, which has the mail sent. Typed text goes through tidyCaptcha into the state of
 * useCaptcha, from which confirm later reads both parts of the answer. The button and Enter both
 * end in confirm. The dialog never closes itself: it stays until the parent stops rendering it.
 */
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import type { CaptchaEntrance } from '../../base/cloud/auth-api'
import { tidyCaptcha, useCaptcha, useCaptchaPicture } from '../../base/cloud/use-captcha'
import { CaptchaPicture } from '../../base/components/CaptchaPicture'
import { Input } from '../../base/components/Input'
import { tidyWords } from '../../base/components/tidy-words'
import { DialogButton, DialogClose, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'
import { EntryForm } from './EntryForm'
import { NEEDS_CONSENT } from './privacy-consent'

export interface CaptchaAnswer {
  imageTicket: string
  code: string
}

/** Has the user type the letters of a picture before a code is sent by mail. */
export function CaptchaDialog({
  entrance,
  sending,
  onConfirm,
  onClose,
}: {
  entrance: CaptchaEntrance
  /**
   * Owned by the parent, which sets it while onConfirm is at work; it blocks a second confirm as
   * well as every way of closing.
   */
  sending: boolean
  /** Resolves to whether the code was sent. */
  onConfirm: (answer: CaptchaAnswer) => Promise<boolean>
  onClose: () => void
}) {
  const { t } = useTranslation('login')
  const captcha = useCaptcha()
  const loadPicture = useCaptchaPicture(entrance, captcha.setCaptchaData)
  const field = useRef<HTMLInputElement>(null)

  // Without a handler, Escape and a click on the mask do nothing while a code is being sent, in
  // step with the disabled close button.
  const close = sending ? undefined : onClose
  const confirm = async () => {
    // Enter gets here even while the button is disabled, so the button's conditions are checked
    // again.
    if (sending || captcha.captchaInput === '') return
    if (!captcha.validate()) return void toast.error(t('login.toast.captchaError'))
    const { imageTicket, captchaInput: code } = captcha
    if (await onConfirm({ imageTicket, code })) return
    // After a failed sending the dialog is still open: the field gets the focus back first,
    // without waiting for the new picture.
    field.current?.focus()
    await loadPicture()
  }

  return (
    <ModalDialog
      open
      kind="plain"
      title={t('login.captchaVerifyTitle')}
      initialFocus={field}
      onEscape={close}
      onMaskClick={close}
    >
      <EntryForm onEnter={confirm}>
        <div className="flex items-center gap-3">
          <Input
            ref={field}
            large
            className="min-w-0 flex-1"
            value={captcha.captchaInput}
            autoComplete="off"
            aria-label={t('login.captchaLabel')}
            aria-invalid={captcha.captchaError || undefined}
            placeholder={t('login.captchaPlaceholder')}
            {...tidyWords(tidyCaptcha, captcha.setCaptchaInput)}
          />
          <CaptchaPicture
            src={captcha.captchaText}
            label={t('common:actions.refresh')}
            onRefresh={() => void loadPicture()}
          />
        </div>
        <DialogFooter>
          <DialogButton
            className={NEEDS_CONSENT}
            busy={sending}
            busyText={t('login.sending')}
            disabled={captcha.captchaInput === ''}
            onClick={() => void confirm()}
          >
            {t('common:actions.confirm')}
          </DialogButton>
        </DialogFooter>
      </EntryForm>
      <DialogClose disabled={sending} onClick={close} />
    </ModalDialog>
  )
}
