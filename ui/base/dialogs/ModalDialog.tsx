import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useRef, type ComponentProps, type CSSProperties, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Button, IconButton } from '../components/Button'
import { classes } from '../components/classes'
import { AlertSign, WarningSign } from '../components/icons'
import { returnKeyboard } from '../components/keyboard-place'

export type DialogKind = 'input' | 'plain' | 'prompt' | 'failure'
export type DialogTone = 'default' | 'warning' | 'danger'

/**
 * The frame of every confirmation and small form: a layer over the window with a card in its middle.
 * The caller opens and closes it; Escape only calls `onEscape`.
 */
export function ModalDialog({
  open,
  id,
  title,
  description,
  kind = 'prompt',
  tone = 'default',
  footer,
  cardClassName,
  overlayClassName,
  overlayStyle,
  hasMask = true,
  onEscape,
  onMaskClick,
  initialFocus,
  children,
}: {
  open: boolean
  /** The id of the dialog's card. */
  id?: string
  title?: ReactNode
  description?: ReactNode
  kind?: DialogKind
  tone?: DialogTone
  footer?: ReactNode
  cardClassName?: string
  overlayClassName?: string
  overlayStyle?: CSSProperties
  hasMask?: boolean
  onEscape?: () => void
  onMaskClick?: () => void
  /** Gets the focus when the dialog opens, "dialog" the dialog as a whole; without it, the card's first control does. */
  initialFocus?: { current: HTMLElement | null } | 'dialog' | undefined
  children?: ReactNode
}) {
  /** The control that has opened this dialog from within another one, and that other dialog. */
  const opener = useRef<HTMLElement[]>([])
  return (
    <Dialog.Root open={open}>
      <Dialog.Portal>
        <Dialog.Content
          className={classes('overlay', !hasMask && 'bg-transparent', overlayClassName)}
          style={overlayStyle}
          aria-modal
          onEscapeKeyDown={event => {
            event.preventDefault()
            onEscape?.()
          }}
          onMouseDown={event => {
            if (event.button !== 0 || event.target !== event.currentTarget) return
            // The first half of a double click may have closed a list that lay over the dialog, and no more was meant.
            if (event.detail !== 2) onMaskClick?.()
          }}
          onOpenAutoFocus={event => {
            opener.current = focusInDialog()
            const target = initialFocus === 'dialog' ? event.currentTarget : initialFocus?.current
            if (!(target instanceof HTMLElement)) return
            event.preventDefault()
            target.focus()
          }}
          onCloseAutoFocus={() => {
            const target = opener.current.find(({ isConnected }) => isConnected)
            if (target) target.focus()
            else returnKeyboard()
          }}
        >
          <div id={id} className={classes('dialog', `dialog-${kind}`, cardClassName)}>
            {title && (
              <Dialog.Title className="dialog-title">
                <Sign kind={kind} tone={tone} />
                {title}
              </Dialog.Title>
            )}
            {description && <Dialog.Description className="dialog-text">{description}</Dialog.Description>}
            {children && <div className={title || description ? 'dialog-body' : undefined}>{children}</div>}
            {footer}
          </div>
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}

/** The focused control and the dialog around it; nothing when the focus is in no dialog. */
function focusInDialog(): HTMLElement[] {
  const control = document.activeElement
  const dialog = control?.closest<HTMLElement>('.overlay')
  return control instanceof HTMLElement && dialog ? [control, dialog] : []
}

function Sign({ kind, tone }: { kind: DialogKind; tone: DialogTone }) {
  if (kind === 'failure') return <AlertSign />
  if (tone === 'default') return null
  return <WarningSign color={tone === 'danger' ? '#ef4444' : '#f59e0b'} />
}

/** The row of buttons at the end of the card. */
export function DialogFooter({ children }: { children: ReactNode }) {
  return <div className="dialog-footer">{children}</div>
}

/** The close button in the card's corner. Put it last, so that the focus reaches the next step first. */
export function DialogClose(button: { disabled?: boolean; onClick: (() => void) | undefined }) {
  const { t } = useTranslation()
  return <IconButton {...button} className="dialog-close" icon={X} label={t('actions.close')} />
}

export function DialogButton({ className, ...button }: ComponentProps<typeof Button>) {
  return <Button {...button} className={classes('min-w-22', className)} />
}
