import { Check } from 'lucide-react'
import { RadioGroup } from 'radix-ui'
import { use } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'
import { FormSaving } from './Input'
import type { Option } from './Picker'

type Choice<Value extends string> = Option<Value> & {
  icon?: Icon
  /** A second line. */
  text?: string
  disabled?: boolean
}

/** Shows up to eight options at once, to choose one. Options with an icon or a second line are wider. */
export function Choices<Value extends string>({
  value,
  options,
  onChange,
  label,
  className,
}: {
  /** Absent while nothing is chosen. */
  value: Value | undefined
  options: readonly Choice<Value>[]
  onChange: (value: Value) => void
  label: string
  className?: string
}) {
  const isSaving = use(FormSaving)
  const wide = options.some(({ icon, text }) => icon ?? text)
  return (
    <RadioGroup.Root
      className={classes('choices', wide && 'choices-wide', className)}
      aria-label={label}
      aria-disabled={isSaving || undefined}
      value={value ?? null}
      onValueChange={next => isSaving || onChange(next as Value)}
    >
      {options.map(({ icon: Icon, ...option }) => (
        <RadioGroup.Item
          key={option.value}
          value={option.value}
          disabled={option.disabled}
          className="choice"
        >
          {Icon && <Icon className="icon" />}
          {option.label}
          {option.text && <small>{option.text}</small>}
          {!wide && <Check className="icon" />}
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  )
}
