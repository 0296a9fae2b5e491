import { PanelLeftClose, PanelLeftOpen } from 'lucide-react'
import { flushSync } from 'react-dom'
import { IconButton } from '../components/Button'
import { useSettingsStore } from '../stores/settings-store'

/** Shows or hides the column beside the rail. The pressed button disappears: the focus moves to its counterpart. */
function showColumn(shown: boolean): void {
  flushSync(() => useSettingsStore.getState().setSecondaryNavCollapsed(!shown))
  // The hidden meetings page may have such a button, too. It can't take the focus.
  const counterparts = document.querySelectorAll<HTMLElement>(shown ? '.collapse-column' : '.expand-column')
  for (const button of counterparts) button.focus()
}

/** Stands at the column's upper edge. */
export const CollapseColumnButton = ({ label }: { label: string }) => (
  <IconButton
    className="collapse-column"
    icon={PanelLeftClose}
    label={label}
    onClick={() => showColumn(false)}
  />
)

/** Stands in the page's corner while the column is hidden. */
export function ExpandColumnButton({ id, label }: { id?: string; label: string }) {
  const collapsed = useSettingsStore(state => state.secondaryNavCollapsed)
  return (
    collapsed && (
      <IconButton
        id={id}
        className="expand-column"
        icon={PanelLeftOpen}
        label={label}
        onClick={() => showColumn(true)}
      />
    )
  )
}
