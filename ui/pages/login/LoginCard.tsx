/*
 * Lays out the frame that the sign-in, register and reset screens share, with the screen's own
 * form as children; it holds no state and leaves the change of screen to onLink.
 */
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { classes } from '../../base/components/classes'
import { APP_LOGO_URL } from '../../base/chrome/TitleBar'

/** The card of every login screen: the brand above, a link to another screen below. */
export function LoginCard({
  title,
  question,
  link,
  linkClassName,
  onLink,
  children,
}: {
  /**
   * Left out by the sign-in screen, which then has no heading between brand and form.
   */
  title?: string
  question: string
  link: string
  /**
   * Lets a screen mark its link, as the sign-in screen does with NEEDS_CONSENT.
   */
  linkClassName?: string
  onLink: () => void
  children: ReactNode
}) {
  const { t } = useTranslation('login')
  return (
    <div className="login-card">
      <header className="login-brand">
        <img src={APP_LOGO_URL} alt="" draggable={false} />
        <h1 className="page-title">{t('login.brandName')}</h1>
        <p className="muted">{t('login.brandSlogan')}</p>
      </header>
      {title && <h2 className="login-title">{title}</h2>}
      {children}
      <p className="login-foot">
        {question}{' '}
        <button type="button" className={classes('link', linkClassName)} onClick={onLink}>
          {link}
        </button>
      </p>
    </div>
  )
}
