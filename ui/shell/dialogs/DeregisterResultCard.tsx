import { UserX } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { classes } from '../components/classes'
import { useCountdown } from '../components/use-countdown'

/** In session storage; "1" shows the card over the login dialog, also after a reload. */
export const DEREGISTERED_FLAG_KEY = 'ternwick-deregistered'

/** Tells that an account is gone and counts down to the sign-in screen. */
export function DeregisterResultCard({
  variant,
  seconds = 5,
  onFinish,
  className,
}: {
  variant: 'success' | 'loggedOut'
  seconds?: number
  onFinish: () => void
  className?: string
}) {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance.deregister.result' })
  const [remaining] = useCountdown(seconds)
  const finish = useEffectEvent(onFinish)

  useEffect(() => {
    if (remaining === 0) finish()
  }, [remaining])

  return (
    <output className={classes('result-card', className)}>
      <span className="result-sign">
        <UserX className="icon" />
      </span>
      <strong className="paper-heading">{t(`${variant}.title`)}</strong>
      <span className="muted">
        {t(`${variant}.descPrefix`)}
        {variant === 'success' && (
          <b className="font-medium text-danger-text">{t('success.descHighlight')}</b>
        )}
      </span>
      <span className="muted">{t('countdown', { seconds: remaining })}</span>
    </output>
  )
}
