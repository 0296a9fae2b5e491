import { PanelLeftOpen } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../shell/components/Button'
import { useSettingsStore } from '../../shell/stores/settings-store'

/** Brings the list of meetings back. */
export function ExpandColumnButton() {
  const { t } = useTranslation()
  const collapsed = useSettingsStore(state => state.secondaryNavCollapsed)
  const setCollapsed = useSettingsStore(state => state.setSecondaryNavCollapsed)
  return (
    collapsed && (
      <IconButton
        id="meetings-expand-secondary"
        className="expand-column"
        icon={PanelLeftOpen}
        label={t('sidebar.expandMeetingsPanel')}
        onClick={() => setCollapsed(false)}
      />
    )
  )
}
