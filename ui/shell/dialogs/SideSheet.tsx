import type { ReactNode } from 'react'
import { ModalDialog } from './ModalDialog'

/** Comes in from the right. A press beside it or Escape closes it. */
export function SideSheet({
  title,
  description,
  head,
  footer,
  onClose,
  children,
}: {
  title: ReactNode
  description?: ReactNode
  /** Stays in place above what scrolls. */
  head?: ReactNode
  footer?: ReactNode
  onClose: () => void
  children: ReactNode
}) {
  return (
    <ModalDialog
      open
      title={title}
      description={description}
      cardClassName="side-sheet"
      onEscape={onClose}
      onMaskClick={onClose}
      footer={footer}
    >
      {head && <div>{head}</div>}
      <div className="side-sheet-body">{children}</div>
    </ModalDialog>
  )
}
