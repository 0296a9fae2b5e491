import type { ReactNode } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'

/** Text that belongs together on the sheet. Never put one into another. */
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

/** Stands in the middle of a page that has nothing to show yet; `children` is the way on. */
export function EmptyState({
  icon: Icon,
  title,
  text,
  children,
}: {
  icon: Icon
  title: string
  text: string
  children: ReactNode
}) {
  return (
    <div className="empty">
      <span className="empty-picture">
        <Icon className="icon icon-24" />
      </span>
      <h1 className="empty-title">{title}</h1>
      <p className="muted">{text}</p>
      {children}
    </div>
  )
}

/** Says at a glance how something stands. */
export function RoundSign({ icon: Icon, tone }: { icon: Icon; tone?: 'success' | 'warning' | 'danger' }) {
  return (
    <span className={classes('round-sign', tone && `round-sign-${tone}`)}>
      <Icon className="icon icon-24" />
    </span>
  )
}
