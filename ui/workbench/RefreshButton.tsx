/*
 * An icon button that shows itself busy, through useBusy, while a refresh runs.
 */
import { RefreshCw } from 'lucide-react'
import { IconButton } from '../base/components/Button'
import { useBusy } from '../base/components/use-busy'

export function RefreshButton({
  label,
  disabled,
  onRefresh,
}: {
  label: string
  disabled?: boolean
  /**
   * The result is typed unknown, so a caller may pass a Promise.all of several loads.
   */
  onRefresh: () => Promise<unknown>
}) {
  const [refreshing, refresh] = useBusy()
  return (
    <IconButton
      icon={RefreshCw}
      label={label}
      busy={refreshing}
      disabled={disabled}
      onClick={() => void refresh(onRefresh)}
    />
  )
}
