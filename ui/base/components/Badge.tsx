import type { ReactNode } from 'react'
import { classes } from './classes'
import { VoiceIcon, type Icon } from './icons'
import { Tooltip } from './Tooltip'

/** A small label for a lasting state or a number. `sign` puts a dot or sound bars before it. */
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

/** Shows a state by its colour where there is no room for words. The tooltip and screen readers give `label`. */
export function StatusDot({ tone, label }: { tone?: 'success' | 'danger' | 'waiting'; label: string }) {
  return (
    <Tooltip label={label}>
      <span className={classes('dot', tone && `dot-${tone}`)}>
        <span className="sr-only">{label}</span>
      </span>
    </Tooltip>
  )
}
