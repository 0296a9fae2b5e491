import type { ComponentProps, CSSProperties, MouseEvent } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'
import { Tooltip } from './Tooltip'

/** A busy button takes no clicks but keeps the focus, which a disabled one would lose. */
const activity = ({ busy, disabled, onClick }: Pick<ButtonProps, 'busy' | 'disabled' | 'onClick'>) =>
  busy
    ? { 'aria-busy': true, 'aria-disabled': true, onClick: (event: MouseEvent) => event.preventDefault() }
    : { disabled, onClick }

type ButtonProps = ComponentProps<'button'> & {
  variant?: 'primary' | 'secondary' | 'soft' | 'quiet' | 'danger' | 'danger-quiet'
  small?: boolean
  icon?: Icon
  /** Shows a spinner in the icon's place and takes no clicks. The button is as wide as the wider of both states. */
  busy?: boolean
  /** Shown in place of `children` while the button is busy. */
  busyText?: string
  /** Percentage of the work that is done: the button fills from the left and takes no clicks. */
  progress?: number
}

export function Button({
  variant = 'primary',
  small,
  icon: Icon,
  busy,
  busyText,
  progress,
  disabled,
  onClick,
  className,
  children,
  ...button
}: ButtonProps) {
  const filling = progress !== undefined
  const [text, other] = busy ? [busyText ?? children, children] : [children, busyText ?? children]
  const reserved = busy !== undefined && !filling && typeof other === 'string' ? other : undefined
  const label = (
    <>
      {busy ? <span className="spinner" /> : Icon && <Icon className="icon" />}
      {text}
    </>
  )
  return (
    <button
      type="button"
      {...button}
      className={classes(
        'button',
        `button-${filling ? 'progress' : variant}`,
        small && 'button-small',
        className,
      )}
      style={filling ? ({ '--done': `${progress}%` } as CSSProperties) : undefined}
      data-other={reserved}
      data-other-plain={(busy && !Icon) || undefined}
      {...activity({ busy: busy || filling, disabled, onClick })}
    >
      {filling || reserved ? <span>{label}</span> : label}
    </button>
  )
}

type IconButtonProps = Omit<ComponentProps<'button'>, 'children'> & {
  icon: Icon
  /** Tooltip and accessible name. */
  label: string
  danger?: boolean
  small?: boolean
  /** Shows a spinner in the icon's place and takes no clicks. */
  busy?: boolean
}

export function IconButton({
  icon: Icon,
  label,
  danger,
  small,
  busy,
  disabled,
  onClick,
  className,
  ...button
}: IconButtonProps) {
  return (
    <Tooltip label={label}>
      <button
        type="button"
        aria-label={label}
        {...button}
        {...activity({ busy, disabled, onClick })}
        className={classes(
          'icon-button',
          danger && 'icon-button-danger',
          small && 'icon-button-small',
          className,
        )}
      >
        {busy ? <span className="spinner" /> : <Icon className="icon" />}
      </button>
    </Tooltip>
  )
}
