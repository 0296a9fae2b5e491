import type { ComponentProps, KeyboardEvent, ReactNode } from 'react'
import { IconButton } from './Button'
import { classes } from './classes'
import type { Icon } from './icons'

/** Enter picks a word in an input method; some input methods can be recognised only by this key code. */
const COMPOSING_KEY_CODE = 229
const isComposing = ({ nativeEvent, keyCode }: KeyboardEvent) =>
  nativeEvent.isComposing || keyCode === COMPOSING_KEY_CODE

/** The field for writing a message; it grows with the text. Enter sends, Shift and Enter begin a new line. */
export function Composer({
  above,
  tools,
  action,
  dropping,
  onSend,
  onKeyDown,
  ...area
}: ComponentProps<'textarea'> & {
  /** Shown above the text, such as the attached files. */
  above?: ReactNode
  /** `Chip`s at the left. */
  tools?: ReactNode
  /** One `RoundButton` at the right: send, stop… */
  action: ReactNode
  /** The user is dragging files over the composer. */
  dropping?: boolean
  /** Called on Enter, even while nothing can be sent: the text must stay then. */
  onSend: () => void
}) {
  return (
    <div className="composer" data-drop={dropping || undefined}>
      {above}
      <textarea
        {...area}
        onKeyDown={event => {
          onKeyDown?.(event)
          if (event.key !== 'Enter' || event.shiftKey || isComposing(event)) return
          event.preventDefault()
          onSend()
        }}
      />
      <div className="composer-tools">
        {tools}
        <span className="spacer" />
        {action}
      </div>
    </div>
  )
}

/** A small button in or near a composer: an option of the message, or a suggested question. */
export function Chip({
  icon: Icon,
  active,
  children,
  ...button
}: ComponentProps<'button'> & { icon?: Icon; active?: boolean }) {
  return (
    <button type="button" {...button} className="chip" aria-pressed={active}>
      {Icon && <Icon className="icon" />}
      {children}
    </button>
  )
}

/** `next` marks the one next step, in blue. */
export const RoundButton = ({ next, ...button }: ComponentProps<typeof IconButton> & { next?: boolean }) => (
  <IconButton {...button} className={classes('round-button', next && 'round-button-next')} />
)
