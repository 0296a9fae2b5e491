import { PanelLeftOpen } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../shell/components/Button'
import { useSettingsStore } from '../../shell/stores/settings-store'
import { EXPAND_COLUMN_ID, showMeetingColumn } from './show-meeting-column'

/** Brings the list of meetings back. */
export function ExpandColumnButton() {
  const { t } = useTranslation()
  const collapsed = useSettingsStore(state => state.secondaryNavCollapsed)
  return (
    collapsed && (
      <IconButton
        id={EXPAND_COLUMN_ID}
        className="expand-column"
        icon={PanelLeftOpen}
        label={t('sidebar.expandMeetingsPanel')}
        onClick={() => showMeetingColumn(true)}
      />
    )
  )
}
