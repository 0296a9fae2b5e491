/*
 * Draws two icons for the map's view as SVG paths in a shared rounded frame.
 */
import type { ReactNode } from 'react'

/** A corner towards each end of the frame. */
export const FitViewIcon = ({ className }: { className?: string }) => (
  <Frame className={className}>
    <path d="M7 10V8h2M15 8h2v2M17 14v2h-2M9 16H7v-2" />
  </Frame>
)

/** "1:1" */
export const OriginalSizeIcon = ({ className }: { className?: string }) => (
  <Frame className={className}>
    <path d="M8 8.5v7M16 8.5v7M12 10h.01M12 14h.01" />
  </Frame>
)

/**
 * Children draw in the 24 by 24 view box; the frame spans 3 to 21 across and 4 to 20 down.
 */
const Frame = ({ className, children }: { className: string | undefined; children: ReactNode }) => (
  <svg viewBox="0 0 24 24" className={className} aria-hidden>
    <rect x="3" y="4" width="18" height="16" rx="3" />
    {children}
  </svg>
)
