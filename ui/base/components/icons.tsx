import { Square } from 'lucide-react'
import type { ComponentProps, ComponentType } from 'react'

/** An icon as lucide gives it; the class `icon` sets its size and line. */
export type Icon = ComponentType<{ className?: string }>

export const StopIcon: Icon = ({ className = '' }) => <Square className={`${className} icon-solid`} />

export function RecordIcon(props: ComponentProps<'svg'>) {
  return (
    <svg viewBox="0 0 24 24" aria-hidden {...props}>
      <circle cx="12" cy="12" r="9" />
      <circle cx="12" cy="12" r="3.5" fill="currentColor" stroke="none" />
    </svg>
  )
}

export function StopRecordingIcon(props: ComponentProps<'svg'>) {
  return (
    <svg viewBox="0 0 24 24" aria-hidden {...props}>
      <circle cx="12" cy="12" r="9" />
      <rect x="7.5" y="7.5" width="9" height="9" rx="1.5" fill="currentColor" stroke="none" />
    </svg>
  )
}

/** The small bars of a voice inside a badge. */
export function VoiceIcon() {
  return (
    <svg className="voice" viewBox="0 0 15 12" aria-hidden>
      <path d="M1 4h2v4H1zM5 1h2v10H5zM9 3h2v6H9zM13 4.5h1.5v3H13z" />
    </svg>
  )
}

const WAVE_HEIGHTS = [6, 14, 10, 18, 12, 16, 9, 15, 7, 13, 11, 17]
/** The page computes a frame whenever a bar's animation begins anew; with three delays for all bars that is rare. */
const WAVE_DELAYS_MS = [0, 350, 700]

/** The moving bars of the recording bar. */
export function Wave({ still }: { still?: boolean }) {
  return (
    <span className="wave" data-still={still || undefined} aria-hidden>
      {WAVE_HEIGHTS.map((height, index) => (
        <i key={height} style={{ height, animationDelay: `${WAVE_DELAYS_MS[index % 3]}ms` }} />
      ))}
    </span>
  )
}

/** The filled triangle before the title of a dialog that warns. */
export function WarningSign({ color }: { color: string }) {
  return (
    <svg className="sign" viewBox="0 0 20 20" fill={color} fillRule="evenodd" aria-hidden>
      <path d="M8.7 2.75a1.5 1.5 0 0 1 2.6 0l6.9 12a1.5 1.5 0 0 1-1.3 2.25H3.1a1.5 1.5 0 0 1-1.3-2.25zM9.25 7v4.5a.75.75 0 0 0 1.5 0V7a.75.75 0 0 0-1.5 0zM10 15.25a1 1 0 1 0 0-2 1 1 0 0 0 0 2z" />
    </svg>
  )
}

/** The filled disc before the title of a dialog that reports a failure. */
export function AlertSign() {
  return (
    <svg className="sign" viewBox="0 0 20 20" fill="#ef4444" fillRule="evenodd" aria-hidden>
      <path d="M10 1a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM9.1 5.5v5.4a.9.9 0 0 0 1.8 0V5.5a.9.9 0 0 0-1.8 0zM10 15a1.1 1.1 0 1 0 0-2.2A1.1 1.1 0 0 0 10 15z" />
    </svg>
  )
}
