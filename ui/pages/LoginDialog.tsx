/*
 * Draws a static brand card from the `login` texts; the logo's `alt` is empty because the name
 * stands in words below it.
 */
import { useTranslation } from 'react-i18next'
import { APP_LOGO_URL } from '../shell/chrome/TitleBar'

export function LoginDialog() {
  const { t } = useTranslation('login')
  return (
    <main className="login">
      <div className="login-card">
        <header className="login-brand">
          <img src={APP_LOGO_URL} alt="" />
          <h1 className="page-title">{t('login.brandName')}</h1>
          <p className="muted">{t('login.brandSlogan')}</p>
        </header>
      </div>
    </main>
  )
}
