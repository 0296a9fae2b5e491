import { CircleAlert, CircleCheck, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Icon } from './icons'

const SIGNS = { warning: TriangleAlert, danger: CircleAlert, success: CircleCheck }

/** A note that stays: a state of the page, or the outcome of a check. What passes is a toast. */
export function Alert({
  tone = 'warning',
  icon,
  title,
  actions,
  children,
}: {
  tone?: keyof typeof SIGNS
  /** Takes the place of the tone's own sign. */
  icon?: Icon
  /** With one, the colour stays with the sign, and the text below can be long. */
  title?: string
  /** Buttons at the right end. */
  actions?: ReactNode
  children?: ReactNode
}) {
  const Sign = icon ?? SIGNS[tone]
  return (
    <div className={`alert alert-${tone}`} role={tone === 'danger' ? 'alert' : 'status'}>
      <Sign className="icon" />
      <div className={title ? 'alert-body' : 'alert-text'}>
        {title && <b>{title}</b>}
        {children}
      </div>
      {actions && <div className="alert-actions">{actions}</div>}
    </div>
  )
}
