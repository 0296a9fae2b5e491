import { Link, useLocation } from 'react-router'
import type { Icon } from '../../base/components/icons'

/** A link that is marked while its page is shown. */
export function SettingsNavLink({ path, label, icon: Icon }: { path: string; label: string; icon: Icon }) {
  const { pathname } = useLocation()
  return (
    <Link to={path} className="nav-link" aria-current={pathname === path ? 'page' : undefined}>
      <Icon className="icon icon-20" />
      {label}
    </Link>
  )
}
