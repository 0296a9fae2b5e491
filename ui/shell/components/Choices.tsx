import { Check } from 'lucide-react'
import { Checkbox as RadixCheckbox, RadioGroup, Switch as RadixSwitch } from 'radix-ui'
import type { ComponentProps, ReactNode } from 'react'
import { classes } from './classes'
import type { Option } from './Picker'

/** Up to eight options worth seeing at once. */
export function Choices<Value extends string>({
  value,
  options,
  onChange,
  label,
  className,
}: {
  /** Absent while nothing is chosen. */
  value: Value | undefined
  options: readonly (Option<Value> & { disabled?: boolean })[]
  onChange: (value: Value) => void
  label: string
  className?: string
}) {
  return (
    <RadioGroup.Root
      className={classes('choices', className)}
      aria-label={label}
      value={value ?? null}
      onValueChange={next => onChange(next as Value)}
    >
      {options.map(option => (
        <RadioGroup.Item
          key={option.value}
          value={option.value}
          disabled={option.disabled}
          className="choice"
        >
          {option.label}
          <Check className="icon" />
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  )
}

type SwitchProps = Pick<ComponentProps<typeof RadixSwitch.Root>, 'checked' | 'disabled'> & {
  onChange: (checked: boolean) => void
  label: string
}

export function Switch({ onChange, label, ...state }: SwitchProps) {
  return <RadixSwitch.Root {...state} className="switch" aria-label={label} onCheckedChange={onChange} />
}

/** A box with its text beside it; a click on either changes it. */
export function Checkbox({
  checked,
  disabled,
  onChange,
  children,
}: {
  checked: boolean
  disabled?: boolean
  onChange: (checked: boolean) => void
  children?: ReactNode
}) {
  return (
    <label className="check-row">
      <RadixCheckbox.Root
        className="checkbox"
        checked={checked}
        disabled={disabled}
        onCheckedChange={next => onChange(next === true)}
      >
        <Check className="icon" />
      </RadixCheckbox.Root>
      {children}
    </label>
  )
}
