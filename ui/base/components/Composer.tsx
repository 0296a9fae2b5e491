import type { ComponentProps, KeyboardEvent, ReactNode } from 'react'
import { IconButton } from './Button'
import { classes } from './classes'
import type { Icon } from './icons'

/** An input method's Enter picks a word; some announce it only by this code. */
const COMPOSING_KEY_CODE = 229
const isComposing = ({ nativeEvent, keyCode }: KeyboardEvent) =>
  nativeEvent.isComposing || keyCode === COMPOSING_KEY_CODE

/** Where a message is written: it grows with the text. Enter sends, Shift and Enter begin a new line. */
export function Composer({
  above,
  tools,
  action,
  dropping,
  onSend,
  onKeyDown,
  ...area
}: ComponentProps<'textarea'> & {
  /** What goes with the message. */
  above?: ReactNode
  /** `Chip`s at the left. */
  tools?: ReactNode
  /** One `RoundButton` at the right: send, stop… */
  action: ReactNode
  /** Files are held over it. */
  dropping?: boolean
  /** Asked by Enter: what can't be sent now must stay as it is. */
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

/** A small choice beside a text, or a text to begin with. */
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

/** `next`: the one next step, in blue. */
export const RoundButton = ({ next, ...button }: ComponentProps<typeof IconButton> & { next?: boolean }) => (
  <IconButton {...button} className={classes('round-button', next && 'round-button-next')} />
)
