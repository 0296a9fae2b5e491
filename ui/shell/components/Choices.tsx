import { Check } from 'lucide-react'
import { RadioGroup } from 'radix-ui'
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
