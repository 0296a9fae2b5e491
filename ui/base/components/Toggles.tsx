import { use, type ComponentProps, type ReactNode } from 'react'
import { FormSaving, useField } from './Input'

type ToggleProps = Omit<ComponentProps<'input'>, 'type' | 'role' | 'className' | 'onChange'> & {
  checked: boolean
  onChange: (checked: boolean) => void
}

/** A switch takes effect at once. Its name comes from the `Field` around it, else from `aria-label`. */
export const Switch = ({ checked, ...input }: ToggleProps) => (
  <input
    {...useField()}
    {...useToggle(input)}
    role="switch"
    checked={checked}
    aria-checked={checked}
    className="switch"
  />
)

/** One of several options that can be picked together. Its name is `children`, else `aria-label`. */
export function Checkbox({ children, ...input }: ToggleProps & { children?: ReactNode }) {
  const box = <input {...useToggle(input)} className="checkbox" />
  if (!children) return box
  return (
    <label className="check-row">
      {box}
      {children}
    </label>
  )
}

function useToggle({ onChange, ...input }: Omit<ToggleProps, 'checked'>): ComponentProps<'input'> {
  const isSaving = use(FormSaving)
  return {
    'aria-disabled': isSaving || undefined,
    ...input,
    type: 'checkbox',
    onChange: event => isSaving || onChange(event.target.checked),
  }
}
