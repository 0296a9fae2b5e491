import type { ReactNode } from 'react'
import { classes } from './classes'
import { VoiceIcon } from './icons'

/** A state that lasts. `sign` puts a dot or the bars of a voice before it. */
export function Badge({
  tone,
  sign,
  children,
}: {
  tone?: 'accent' | 'success'
  sign?: 'dot' | 'voice'
  children: ReactNode
}) {
  return (
    <span className={classes('badge', tone && `badge-${tone}`, sign === 'dot' && 'badge-dot')}>
      {sign === 'voice' && <VoiceIcon />}
      {children}
    </span>
  )
}
