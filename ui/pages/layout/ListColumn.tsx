import { PanelLeftClose } from 'lucide-react'
import type { ReactNode } from 'react'
import { IconButton } from '../../shell/components/Button'
import { useSettingsStore } from '../../shell/stores/settings-store'

/**
 * The frame of a section's column. Beside `head`, what the section offers first, stands the button that
 * hides the column; the section's button on the rail brings it back.
 */
export function ListColumn({
  head,
  hideLabel,
  children,
}: {
  head: ReactNode
  hideLabel: string
  children: ReactNode
}) {
  const setCollapsed = useSettingsStore(state => state.setSecondaryNavCollapsed)
  return (
    <aside className="list-column">
      <div className="list-column-head">
        {head}
        <IconButton icon={PanelLeftClose} label={hideLabel} onClick={() => setCollapsed(true)} />
      </div>
      {children}
    </aside>
  )
}
