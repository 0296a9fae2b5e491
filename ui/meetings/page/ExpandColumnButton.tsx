import { PanelLeftOpen } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../shell/components/Button'
import { useSettingsStore } from '../../shell/stores/settings-store'

/** Brings the list of meetings back. */
export function ExpandColumnButton() {
  const { t } = useTranslation()
  const { secondaryNavCollapsed, setSecondaryNavCollapsed } = useSettingsStore()
  return (
    secondaryNavCollapsed && (
      <IconButton
        id="meetings-expand-secondary"
        className="expand-column"
        icon={PanelLeftOpen}
        label={t('sidebar.expandMeetingsPanel')}
        onClick={() => setSecondaryNavCollapsed(false)}
      />
    )
  )
}
