import { PanelLeftClose, PanelLeftOpen } from 'lucide-react'
import { flushSync } from 'react-dom'
import { IconButton } from '../components/Button'
import { useSettingsStore } from '../stores/settings-store'

const COLLAPSE_ID = 'collapse-column'
const EXPAND_ID = 'expand-column'

/** Shows or hides the column beside the rail. The pressed button disappears: the focus moves to its counterpart. */
function showColumn(shown: boolean): void {
  flushSync(() => useSettingsStore.getState().setSecondaryNavCollapsed(!shown))
  document.getElementById(shown ? COLLAPSE_ID : EXPAND_ID)?.focus()
}

/** Stands at the column's upper edge. */
export const CollapseColumnButton = ({ label }: { label: string }) => (
  <IconButton id={COLLAPSE_ID} icon={PanelLeftClose} label={label} onClick={() => showColumn(false)} />
)

/** Stands in the page's corner while the column is hidden. */
export function ExpandColumnButton({ label }: { label: string }) {
  const collapsed = useSettingsStore(state => state.secondaryNavCollapsed)
  return (
    collapsed && (
      <IconButton
        id={EXPAND_ID}
        className="expand-column"
        icon={PanelLeftOpen}
        label={label}
        onClick={() => showColumn(true)}
      />
    )
  )
}
