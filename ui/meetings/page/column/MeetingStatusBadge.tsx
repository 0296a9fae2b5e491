import { Badge } from '../../../base/components/Badge'

/** What a meeting in the list is doing: being recorded, or analysed by the cloud. */
export function MeetingStatusBadge({
  label,
  variant = 'recording',
}: {
  label: string
  variant?: 'recording' | 'analyzing'
}) {
  return (
    <span className="flex" data-testid={`meeting-list-${variant}-badge`}>
      <Badge tone="accent" sign="voice">
        {label}
      </Badge>
    </span>
  )
}
