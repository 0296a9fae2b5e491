import type { ReactNode } from 'react'
import { DialogClose, ModalDialog } from './ModalDialog'

/** A dialog at the right edge of the window. */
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
      initialFocus={head ? undefined : 'dialog'}
      footer={
        <>
          {footer}
          <DialogClose onClick={onClose} />
        </>
      }
    >
      {head && <div>{head}</div>}
      <div className="side-sheet-body">{children}</div>
    </ModalDialog>
  )
}
