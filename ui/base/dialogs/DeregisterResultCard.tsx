import { UserX } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useEffect, useEffectEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { RoundSign } from '../components/Card'
import { returnKeyboard } from '../components/keyboard-place'
import { useCountdown } from '../components/use-countdown'

/** Covers the window, tells that an account is gone and counts down to the sign-in screen. */
export function DeregisterResultCard({
  variant,
  seconds = 5,
  onFinish,
}: {
  variant: 'success' | 'loggedOut'
  seconds?: number
  onFinish: () => void
}) {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance.deregister.result' })
  const [remaining] = useCountdown(seconds)
  const finish = useEffectEvent(onFinish)

  useEffect(() => {
    if (remaining === 0) finish()
  }, [remaining])

  return (
    <Dialog.Root open>
      <Dialog.Portal>
        <Dialog.Content className="overlay" onCloseAutoFocus={returnKeyboard}>
          <output className="result-card">
            <RoundSign icon={UserX} tone="danger" />
            <Dialog.Title className="empty-title">{t(`${variant}.title`)}</Dialog.Title>
            <Dialog.Description className="muted">
              {t(`${variant}.descPrefix`)}
              {variant === 'success' && (
                <b className="font-medium text-danger-text">{t('success.descHighlight')}</b>
              )}
            </Dialog.Description>
            {/* Screen readers must not read this every second. */}
            <span className="muted" aria-live="off">
              {t('countdown', { seconds: remaining })}
            </span>
          </output>
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}
