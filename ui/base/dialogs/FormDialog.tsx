import type { ReactNode } from 'react'
import { DialogClose, DialogFooter, ModalDialog } from './ModalDialog'

/**
 * A form too long for a small dialog. Its title and buttons stay in place, the rows between them scroll:
 * `Field`s with their names in the margin.
 */
export function FormDialog({
  title,
  description,
  result,
  buttons,
  onSubmit,
  onClose,
  keepOpen,
  children,
}: {
  title: string
  description?: ReactNode
  /** Stays in sight between the rows and the buttons: what a check has found. */
  result?: ReactNode
  /** `DialogButton`s, one of them of the type "submit". */
  buttons?: ReactNode
  onSubmit?: () => void
  /** Absent while it can't be closed. */
  onClose: (() => void) | undefined
  /** A press beside it doesn't close it: what it holds may be nowhere else. */
  keepOpen?: boolean
  children: ReactNode
}) {
  return (
    <ModalDialog
      open
      title={title}
      description={description}
      cardClassName="dialog-form"
      onEscape={onClose}
      onMaskClick={keepOpen ? undefined : onClose}
    >
      <form
        onSubmit={event => {
          event.preventDefault()
          onSubmit?.()
        }}
      >
        <div className="form-rows">{children}</div>
        {result && <div className="dialog-result">{result}</div>}
        {buttons && <DialogFooter>{buttons}</DialogFooter>}
      </form>
      <DialogClose disabled={!onClose} onClick={onClose} />
    </ModalDialog>
  )
}
