import type { ReactNode } from 'react'
import { FormSaving } from '../components/Input'
import { DialogClose, DialogFooter, ModalDialog } from './ModalDialog'

/**
 * A dialog for a long form. Its title and buttons stay in place, the rows between them scroll.
 * The rows are `Field`s with `inMargin`. Escape doesn't close it: one press too many, as after closing a menu of the
 * form, would throw away what was typed.
 */
export function FormDialog({
  title,
  description,
  result,
  buttons,
  saving = false,
  onSubmit,
  onClose,
  keepOpen,
  children,
}: {
  title: string
  description?: ReactNode
  /** The result of a check; stays in sight between the rows and the buttons. */
  result?: ReactNode
  /** `DialogButton`s, one of them of the type "submit". */
  buttons?: ReactNode
  /** The form takes no changes now. */
  saving?: boolean
  onSubmit?: (form: HTMLFormElement) => void
  /** Undefined while the dialog can't be closed. */
  onClose: (() => void) | undefined
  /** A click beside the dialog doesn't close it either. */
  keepOpen?: boolean
  children: ReactNode
}) {
  return (
    <ModalDialog
      open
      title={title}
      description={description}
      cardClassName="dialog-form"
      onMaskClick={keepOpen ? undefined : onClose}
    >
      <form
        onSubmit={event => {
          event.preventDefault()
          onSubmit?.(event.currentTarget)
        }}
      >
        <div className="form-rows">
          <FormSaving value={saving}>{children}</FormSaving>
        </div>
        {result && <div className="dialog-result">{result}</div>}
        {buttons && <DialogFooter>{buttons}</DialogFooter>}
      </form>
      <DialogClose disabled={!onClose} onClick={onClose} />
    </ModalDialog>
  )
}
