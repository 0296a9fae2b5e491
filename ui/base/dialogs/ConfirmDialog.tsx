import { useRef, useState, type ReactNode } from 'react'
import { DialogButton, DialogFooter, ModalDialog, type DialogKind, type DialogTone } from './ModalDialog'

interface Question {
  id?: string
  title: string
  message?: ReactNode
  /** In place of `message`; only in the appearance "panel". */
  messageNode?: ReactNode
  confirmLabel?: string
  /** Shown on the confirming button while the promise of `onConfirm` is pending. */
  busyLabel?: string
  cancelLabel?: string
  variant?: 'default' | 'destructive'
  appearance?: 'standard' | 'panel'
  /** Only in the appearance "panel". */
  titleIconSrc?: string
  kind?: DialogKind
  tone?: DialogTone
  overlayClassName?: string
  onConfirm: () => unknown
  onCancel: () => void
  onError?: (error: unknown) => void
}

/**
 * Asks before something is done. If `onConfirm` returns a promise, both buttons are locked until it settles.
 * The caller closes the dialog.
 */
export function ConfirmDialog({ open, ...question }: Question & { open: boolean }) {
  return open && <OpenQuestion {...question} />
}

function OpenQuestion({
  id,
  title,
  message,
  messageNode,
  confirmLabel = 'OK',
  busyLabel,
  cancelLabel = 'Cancel',
  variant = 'default',
  appearance = 'standard',
  titleIconSrc,
  kind,
  tone,
  overlayClassName,
  onConfirm,
  onCancel,
  onError,
}: Question) {
  const cancelButton = useRef<HTMLButtonElement>(null)
  const [busy, setBusy] = useState(false)

  const confirm = async () => {
    const work = onConfirm()
    if (!(work instanceof Promise)) return
    setBusy(true)
    try {
      await work
    } catch (error) {
      onError?.(error)
    } finally {
      setBusy(false)
    }
  }

  const panel = appearance === 'panel'
  const destructive = panel ? 'danger-quiet' : 'danger'
  return (
    <ModalDialog
      open
      id={id}
      title={
        panel && titleIconSrc ? (
          <>
            <img src={titleIconSrc} alt="" className="sign" />
            {title}
          </>
        ) : (
          title
        )
      }
      description={panel && messageNode ? undefined : message}
      kind={panel ? undefined : kind}
      tone={panel ? undefined : tone}
      cardClassName={panel ? 'dialog-panel' : undefined}
      overlayClassName={overlayClassName}
      onEscape={busy ? undefined : onCancel}
      initialFocus={cancelButton}
      footer={
        <DialogFooter>
          <DialogButton ref={cancelButton} variant="secondary" disabled={busy} onClick={onCancel}>
            {cancelLabel}
          </DialogButton>
          <DialogButton
            variant={variant === 'destructive' ? destructive : 'primary'}
            busy={busy}
            busyText={busyLabel}
            onClick={() => void confirm()}
          >
            {confirmLabel}
          </DialogButton>
        </DialogFooter>
      }
    >
      {panel && messageNode}
    </ModalDialog>
  )
}
