/*
 * Frames the settings routes with their own navigation, which stays in place while the Outlet
 * changes the page. The back button leads to `/devices`, wherever the user came from.
 */
import { ArrowLeft, CircleUserRound, Settings2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Link, Outlet } from 'react-router'
import { PageBoundary } from '../../base/chrome/PageBoundary'
import { SettingsNavLink } from './SettingsNavLink'

/** The settings area: a navigation column of its own, and the page beside it. */
export function SettingsLayout() {
  // The links compare whole paths: at `/settings/account` only the account link is marked,
  // although `/settings` is the beginning of that path.
  const { t } = useTranslation()
  return (
    <div className="settings-frame">
      <nav className="settings-nav">
        <div className="settings-nav-head">
          <Link to="/devices" className="back-button" aria-label={t('actions.back')}>
            <ArrowLeft className="icon" />
          </Link>
          <h1>{t('sidebar.systemSettings')}</h1>
        </div>
        <SettingsNavLink path="/settings/account" label={t('sidebar.navAccountBar')} icon={CircleUserRound} />
        <SettingsNavLink path="/settings" label={t('sidebar.generalSettings')} icon={Settings2} />
      </nav>
      <PageBoundary>
        <Outlet />
      </PageBoundary>
    </div>
  )
}
