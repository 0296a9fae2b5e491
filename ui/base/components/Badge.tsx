import type { ReactNode } from 'react'
import { classes } from './classes'
import { VoiceIcon, type Icon } from './icons'
import { Tooltip } from './Tooltip'

/** A state that lasts, or a number. `sign` puts a dot or the bars of a voice before it. */
export function Badge({
  tone,
  sign,
  icon: Icon,
  children,
}: {
  tone?: 'accent' | 'success' | 'warning' | 'danger'
  sign?: 'dot' | 'voice'
  icon?: Icon
  children: ReactNode
}) {
  return (
    <span className={classes('badge', tone && `badge-${tone}`, sign === 'dot' && 'badge-dot')}>
      {sign === 'voice' && <VoiceIcon />}
      {Icon && <Icon className="icon" />}
      {children}
    </span>
  )
}

/** How something stands, in a row that has no room for words: `label` says it to who can't see the colour. */
export function StatusDot({ tone, label }: { tone?: 'success' | 'danger' | 'waiting'; label: string }) {
  return (
    <Tooltip label={label}>
      <span className={classes('dot', tone && `dot-${tone}`)}>
        <span className="sr-only">{label}</span>
      </span>
    </Tooltip>
  )
}
