import type { ReactNode } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'

/** Text that belongs together on a page. Never put a card into another card. */
export function Card({
  title,
  heading: Heading = 'h2',
  icon: Icon,
  children,
}: {
  title: string
  heading?: 'h2' | 'h3'
  icon: Icon
  children: ReactNode
}) {
  return (
    <section className="card">
      <Heading className="card-title">
        <Icon className="icon" />
        {title}
      </Heading>
      {children}
    </section>
  )
}

/** Stands in the middle of a page or pane that has nothing to show yet; `children` are buttons for the next step. */
export function EmptyState({
  icon: Icon,
  title,
  heading: Heading = 'h1',
  text,
  children,
}: {
  icon?: Icon
  title?: string
  heading?: 'h1' | 'h2' | 'h3'
  text?: string
  children?: ReactNode
}) {
  return (
    <div className="empty">
      {Icon && (
        <span className="empty-picture">
          <Icon className="icon icon-24" />
        </span>
      )}
      {title && <Heading className="empty-title">{title}</Heading>}
      {text && <p className="muted">{text}</p>}
      {children}
    </div>
  )
}

/** A large round icon for a state, such as success or failure. */
export function RoundSign({ icon: Icon, tone }: { icon: Icon; tone?: 'success' | 'warning' | 'danger' }) {
  return (
    <span className={classes('round-sign', tone && `round-sign-${tone}`)}>
      <Icon className="icon icon-24" />
    </span>
  )
}
