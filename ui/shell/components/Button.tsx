import type { ComponentProps } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'
import { Tooltip } from './Tooltip'

type ButtonProps = ComponentProps<'button'> & {
  variant?: 'primary' | 'secondary' | 'soft' | 'quiet' | 'danger' | 'danger-quiet'
  small?: boolean
  icon?: Icon
  /** Shows a spinner in the icon's place and takes no clicks. */
  busy?: boolean
}

export function Button({
  variant = 'primary',
  small,
  icon: Icon,
  busy,
  disabled,
  className,
  children,
  ...button
}: ButtonProps) {
  return (
    <button
      type="button"
      {...button}
      className={classes('button', `button-${variant}`, small && 'button-small', className)}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
    >
      {busy ? <span className="spinner" /> : Icon && <Icon className="icon" />}
      {children}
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
  className,
  ...button
}: IconButtonProps) {
  return (
    <Tooltip label={label}>
      <button
        type="button"
        aria-label={label}
        {...button}
        disabled={disabled || busy}
        aria-busy={busy || undefined}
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
