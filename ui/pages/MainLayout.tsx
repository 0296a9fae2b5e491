/*
 * Puts the rail and the routed page side by side and lays an offline banner over the top of the
 * page. The frame asks for the banner's state once and uses it both to reserve room and to draw
 * the banner. The rail reads the path to mark a button and answers clicks by navigating, so the
 * router's location is what ties rail and page together.
 */
import { useTranslation } from 'react-i18next'
import { Outlet, useLocation, useNavigate } from 'react-router'
import { useAuthStore } from '../shell/api/auth-store'
import { OFFLINE_BANNER_HEIGHT, OfflineBanner, useOfflineBanner } from '../shell/chrome/OfflineBanner'
import { Avatar } from '../shell/components/Avatar'
import { Rail, RailButton } from '../shell/components/Page'
import { Tooltip } from '../shell/components/Tooltip'
import { findSidebarSection, SIDEBAR_SECTIONS } from './sidebar-sections'

/** The frame around every page but the settings: the rail at the left, the page beside it. */
export function MainLayout() {
  // The banner is positioned absolutely and takes up no room itself. Without the padding that
  // follows the same flag it would cover the top of the page.
  const offline = useOfflineBanner()
  return (
    <div className="frame relative">
      <MainRail />
      <div className="grid min-h-0" style={{ paddingTop: offline.visible ? OFFLINE_BANNER_HEIGHT : 0 }}>
        <Outlet />
      </div>
      {offline.visible && (
        <OfflineBanner className="absolute top-0 right-0 left-(--rail)" onClose={offline.dismiss} />
      )}
    </div>
  )
}

function MainRail() {
  const { t } = useTranslation()
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const avatar = useAuthStore(state => state.user?.avatar)
  // Compared by identity below: a button is marked only if this is the very object in
  // SIDEBAR_SECTIONS, not a copy of it.
  const current = findSidebarSection(pathname)
  const account = t('sidebar.navAccountBar')
  return (
    <Rail
      foot={
        <Tooltip label={account}>
          <button
            type="button"
            className="grid"
            aria-label={account}
            onClick={() => void navigate('/general-settings')}
          >
            <Avatar src={avatar} />
          </button>
        </Tooltip>
      }
    >
      {SIDEBAR_SECTIONS.map(section => (
        <RailButton
          key={section.path}
          icon={section.icon}
          current={section === current}
          onClick={() => void navigate(section.path)}
        >
          {t(section.label)}
        </RailButton>
      ))}
    </Rail>
  )
}
