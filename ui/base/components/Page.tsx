import type { ComponentProps, ReactNode } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'

/** The strip of destinations at the left of the main window; `foot` stands at its lower end. */
export function Rail({ foot, children }: { foot: ReactNode; children: ReactNode }) {
  return (
    <nav className="rail">
      {children}
      <hr />
      {foot}
    </nav>
  )
}

export function RailButton({
  icon: Icon,
  current,
  children,
  ...button
}: ComponentProps<'button'> & { icon: Icon; current: boolean }) {
  return (
    <button type="button" {...button} className="rail-button" aria-current={current ? 'page' : undefined}>
      <Icon className="icon" />
      {children}
    </button>
  )
}

/** The page area of the main window. Its content stands in a `Column`. */
export function Sheet({ children }: { children: ReactNode }) {
  return <main className="sheet">{children}</main>
}

/** `wide`: in a large window there is room for two rows of entries side by side. */
export function Column({ wide, className, ...div }: ComponentProps<'div'> & { wide?: boolean }) {
  return <div {...div} className={classes('column', wide && 'column-wide', className)} />
}

/** Title and subtitle of a page, with at most one button at the right, and icon buttons before it. */
export function PageHead({
  title,
  subtitle,
  wide,
  children,
}: {
  title: ReactNode
  subtitle?: ReactNode
  /** As wide as the `Column` below it. */
  wide?: boolean
  children?: ReactNode
}) {
  return (
    <header className={classes('column page-head', wide && 'column-wide', !subtitle && 'items-center')}>
      <div className="spacer">
        <h1 className="page-title">{title}</h1>
        {subtitle && <p className="page-subtitle">{subtitle}</p>}
      </div>
      {children}
    </header>
  )
}

/** The heading of a part of a page; `children` are buttons for the whole part. */
export function SectionHead({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <div className="section-head">
      <h2 className="section-title">{title}</h2>
      {children}
    </div>
  )
}

/** A settings page: in place of a `Sheet`, one card on the window's background. `foot` stands below the card. */
export function Desk({
  title,
  subtitle,
  foot,
  children,
}: {
  title?: string
  subtitle?: string
  foot?: ReactNode
  children?: ReactNode
}) {
  return (
    <main className="desk scroll">
      <div className="column">
        {title && <h1 className="page-title">{title}</h1>}
        {subtitle && <p className="page-subtitle">{subtitle}</p>}
        {children && <div className="paper">{children}</div>}
        {foot}
      </div>
    </main>
  )
}

/** One setting: its name in the margin, the control in the column beside it. */
export function Setting({
  title,
  danger,
  children,
}: {
  title: string
  danger?: boolean
  children: ReactNode
}) {
  return (
    <section className="setting">
      <h2 className={danger ? 'danger' : undefined}>{title}</h2>
      {children}
    </section>
  )
}
