import type { ReactNode } from 'react'
import type { Icon } from './icons'

/** Text that belongs together on the sheet. Never put one into another. */
export function Card({ title, icon: Icon, children }: { title?: string; icon?: Icon; children: ReactNode }) {
  return (
    <section className="card">
      {title && (
        <h3 className="card-title">
          {Icon && <Icon className="icon" />}
          {title}
        </h3>
      )}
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
  icon?: Icon
  title: string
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
      <h3 className="empty-title">{title}</h3>
      {text && <p className="muted">{text}</p>}
      {children}
    </div>
  )
}
