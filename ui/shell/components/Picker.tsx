import { Check, ChevronDown } from 'lucide-react'
import { Select } from 'radix-ui'
import { classes } from './classes'
import { useField } from './Input'

export interface Option<Value extends string> {
  value: Value
  label: string
}

/**
 * One of a list, chosen from a menu. It reads as a part of its sentence ("Audio: English");
 * `boxed` makes it a control of a form.
 */
export function Picker<Value extends string>({
  value,
  options,
  onChange,
  label,
  placeholder,
  boxed,
  disabled,
  className,
}: {
  /** Absent or "" while nothing is chosen. */
  value: Value | '' | undefined
  options: readonly Option<Value>[]
  onChange: (value: Value) => void
  /** Accessible name, and the heading of the menu. */
  label: string
  placeholder?: string
  boxed?: boolean
  disabled?: boolean
  className?: string
}) {
  return (
    <Select.Root value={value ?? ''} onValueChange={onChange} disabled={disabled}>
      <Select.Trigger
        {...useField()}
        className={classes('picker', boxed && 'picker-boxed', className)}
        aria-label={label}
      >
        <Select.Value placeholder={placeholder} />
        <ChevronDown className="icon" />
      </Select.Trigger>
      <Select.Portal>
        <Select.Content
          className="menu menu-list"
          position="popper"
          align={boxed ? 'start' : 'end'}
          sideOffset={4}
          collisionPadding={8}
        >
          <Select.Viewport>
            <Select.Group>
              <Select.Label className="menu-label">{label}</Select.Label>
              {options.map(option => (
                <Select.Item key={option.value} value={option.value} className="menu-item">
                  <span className="truncate">
                    <Select.ItemText>{option.label}</Select.ItemText>
                  </span>
                  <Select.ItemIndicator asChild>
                    <Check className="icon check" />
                  </Select.ItemIndicator>
                </Select.Item>
              ))}
            </Select.Group>
          </Select.Viewport>
        </Select.Content>
      </Select.Portal>
    </Select.Root>
  )
}
