import type { ComponentProps, ReactNode } from 'react'
import { useField } from './Input'

type ToggleProps = Omit<ComponentProps<'input'>, 'type' | 'role' | 'className' | 'onChange'> & {
  checked: boolean
  onChange: (checked: boolean) => void
}

/** A switch takes effect at once. Its name comes from the `Field` around it, else from `aria-label`. */
export const Switch = ({ checked, onChange, ...input }: ToggleProps) => (
  <input
    {...useField()}
    {...input}
    type="checkbox"
    role="switch"
    checked={checked}
    aria-checked={checked}
    className="switch"
    onChange={event => onChange(event.target.checked)}
  />
)

/** One of several options that can be picked together. Its name is `children`, else `aria-label`. */
export function Checkbox({ onChange, children, ...input }: ToggleProps & { children?: ReactNode }) {
  const box = (
    <input
      {...input}
      type="checkbox"
      className="checkbox"
      onChange={event => onChange(event.target.checked)}
    />
  )
  if (!children) return box
  return (
    <label className="check-row">
      {box}
      {children}
    </label>
  )
}
