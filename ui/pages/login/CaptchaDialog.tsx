import { RefreshCw, X } from 'lucide-react'
import { useCallback, useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { authApi, type CaptchaEntrance } from '../../shell/api/auth-api'
import { useCaptcha } from '../../shell/api/use-captcha'
import { IconButton } from '../../shell/components/Button'
import { Input } from '../../shell/components/Input'
import { LoadingSpinner } from '../../shell/components/Waiting'
import { DialogButton, DialogFooter, ModalDialog } from '../../shell/dialogs/ModalDialog'
import { EntryForm } from './EntryForm'
import { NEEDS_CONSENT } from './privacy-consent'

const MAX_CHARS = 4

export interface CaptchaAnswer {
  imageTicket: string
  code: string
}

/** Shows a picture of a few letters; only who can read them has a code sent. */
export function CaptchaDialog({
  entrance,
  sending,
  onConfirm,
  onClose,
}: {
  entrance: CaptchaEntrance
  sending: boolean
  /** Answers whether the code was sent. */
  onConfirm: (answer: CaptchaAnswer) => Promise<boolean>
  onClose: () => void
}) {
  const { t } = useTranslation('login')
  const captcha = useCaptcha()
  const { setCaptchaData } = captcha
  const field = useRef<HTMLInputElement>(null)

  const loadPicture = useCallback(async () => {
    try {
      const { imageData, imageTicket } = await authApi.generateCaptcha(entrance)
      setCaptchaData(imageData, imageTicket)
    } catch (error) {
      console.warn('[Login] No captcha picture:', error)
    }
  }, [entrance, setCaptchaData])
  useEffect(() => void loadPicture(), [loadPicture])

  const close = sending ? undefined : onClose
  const confirm = async () => {
    if (sending || captcha.captchaInput === '') return
    if (!captcha.validate()) return void toast.error(t('login.toast.captchaError'))
    const { imageTicket, captchaInput: code } = captcha
    if (await onConfirm({ imageTicket, code })) return
    field.current?.focus()
    await loadPicture()
  }

  return (
    <ModalDialog
      open
      kind="plain"
      title={t('login.captchaVerifyTitle')}
      cardClassName="relative"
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
            maxLength={MAX_CHARS}
            autoComplete="off"
            aria-label={t('login.captchaLabel')}
            aria-invalid={captcha.captchaError || undefined}
            placeholder={t('login.captchaPlaceholder')}
            onChange={event => {
              captcha.setCaptchaError(false)
              captcha.setCaptchaInput(event.target.value.replace(/[\u4e00-\u9fa5]/g, ''))
            }}
          />
          <button
            type="button"
            className="captcha-picture"
            aria-label={t('common:actions.refresh')}
            onClick={() => void loadPicture()}
          >
            {captcha.captchaText ? (
              <img src={captcha.captchaText} alt="" draggable={false} />
            ) : (
              <LoadingSpinner size="sm" />
            )}
            <RefreshCw className="icon" />
          </button>
        </div>
        <DialogFooter>
          <DialogButton
            className={NEEDS_CONSENT}
            busy={sending}
            disabled={captcha.captchaInput === ''}
            onClick={() => void confirm()}
          >
            {sending ? t('login.sending') : t('common:actions.confirm')}
          </DialogButton>
        </DialogFooter>
      </EntryForm>
      <IconButton
        icon={X}
        label={t('login.close')}
        className="absolute top-6.5 right-5.5"
        disabled={sending}
        onClick={close}
      />
    </ModalDialog>
  )
}
