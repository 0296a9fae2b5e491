import { CircleAlert, CircleCheck, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Icon } from './icons'

const SIGNS = { warning: TriangleAlert, danger: CircleAlert, success: CircleCheck }

/** A message that stays on the page: a lasting state, or the result of a check. Passing messages are toasts. */
export function Alert({
  tone = 'warning',
  icon,
  title,
  actions,
  children,
}: {
  tone?: keyof typeof SIGNS
  /** Replaces the tone's own icon. */
  icon?: Icon
  /** With a title only the icon is coloured, so that the text below can be long. */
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
