/*
 * Draws a fixed list of links under a heading with a collapse button. The section table mounts it
 * for the paths of the first four links, in builds with the workbench; the last link, below the
 * rule, leads to the settings area.
 */
import { Blocks, Bot, Cpu, MessagesSquare, Settings2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { CollapseColumnButton } from '../../base/chrome/ColumnButtons'
import { SettingsNavLink } from './SettingsNavLink'

/** The column beside the pages that set up the agent runtime, with links to each of them. */
export function RuntimeColumn() {
  // The heading's `id` gives the navigation its accessible name, so it must stay equal to
  // `aria-labelledby`.
  const { t } = useTranslation()
  return (
    <nav className="list-column" aria-labelledby="runtime-column">
      <div className="list-column-head">
        <h2 id="runtime-column" className="list-column-title spacer">
          {t('sidebar.systemSettings')}
        </h2>
        <CollapseColumnButton label={t('sidebar.collapseSecondary')} />
      </div>
      <SettingsNavLink path="/models" label={t('sidebar.models')} icon={Cpu} />
      <SettingsNavLink path="/agents" label={t('sidebar.agents')} icon={Bot} />
      <SettingsNavLink path="/channels" label={t('sidebar.channels')} icon={MessagesSquare} />
      <SettingsNavLink path="/skills" label={t('sidebar.skills')} icon={Blocks} />
      <hr />
      <SettingsNavLink path="/settings" label={t('sidebar.settings')} icon={Settings2} />
    </nav>
  )
}
