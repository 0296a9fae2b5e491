import { Check, ChevronDown } from 'lucide-react'
import { Select } from 'radix-ui'
import { use, type KeyboardEvent, type ReactNode, type SyntheticEvent } from 'react'
import { withoutSigns } from '../i18n/isolate'
import { classes } from './classes'
import { Field, FormSaving, useField } from './Input'

export interface Option<Value extends string> {
  value: Value
  label: string
}

interface PickerProps<Value extends string> {
  /** Absent or "" while nothing is chosen. */
  value: Value | '' | undefined
  options: readonly Option<Value>[]
  onChange: (value: Value) => void
  /** Accessible name, and the heading of a menu that opens within a sentence. */
  label: string
  placeholder?: string
  /** Draws the picker with a border, as a control of a form. */
  boxed?: boolean
  disabled?: boolean
  className?: string
}

/** Replaces `disabled`: a picker is often locked right after a choice, and a disabled element would lose the focus. */
const rest = (event: SyntheticEvent) => {
  if (!('key' in event && event.key === 'Tab')) event.preventDefault()
}
export const RESTING = { 'aria-disabled': true, onPointerDown: rest, onClick: rest, onKeyDown: rest }

/** A choice may open a question. The key that has chosen must not answer it, too. */
const endKey = (event: KeyboardEvent) => {
  if (event.key === 'Enter') event.preventDefault()
}

/** A menu to choose one option. Without a border it reads as part of a sentence ("Audio: English"). */
export function Picker<Value extends string>({
  value,
  options,
  onChange,
  label,
  placeholder,
  boxed,
  disabled,
  className,
}: PickerProps<Value>) {
  const isSaving = use(FormSaving)
  return (
    <Select.Root value={value ?? ''} onValueChange={onChange}>
      <Select.Trigger
        {...useField()}
        {...((disabled || isSaving) && RESTING)}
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
          <Select.Viewport onKeyDown={endKey}>
            <Select.Group>
              {/* A control of a form has its name above it already. */}
              <Select.Label className={boxed ? 'sr-only' : 'menu-label'}>{label}</Select.Label>
              {options.map(option => (
                <Select.Item
                  key={option.value}
                  value={option.value}
                  textValue={withoutSigns(option.label)}
                  className="menu-item"
                >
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

/** A picker for a form, with its name above it. */
export const PickerField = <Value extends string>({
  hint,
  error,
  ...picker
}: Omit<PickerProps<Value>, 'boxed'> & { hint?: ReactNode; error?: ReactNode }) => (
  <Field label={picker.label} hint={hint} error={error}>
    <Picker boxed {...picker} />
  </Field>
)
