import { ChevronDown } from 'lucide-react'
import type { Option } from '../../base/components/Picker'
import { ChoiceMenu } from '../../base/components/ChoiceMenu'

/** Reads as a part of its sentence, like a `Picker`. */
export function HudLanguagePicker({
  value,
  options,
  placeholder,
  listTitle,
  dataTestId,
  ...menu
}: {
  /** A code; one that isn't among the options stands for itself. */
  value: string
  options: readonly Option<string>[]
  placeholder: string
  listTitle: string
  dataTestId: string
  open: boolean
  onOpenChange: (open: boolean) => void
  onPick: (code: string) => void
}) {
  const label = options.find(option => option.value === value)?.label ?? value
  return (
    <ChoiceMenu
      trigger={
        <button
          type="button"
          className="picker"
          title={listTitle}
          data-placeholder={label ? undefined : ''}
          data-testid={dataTestId}
        >
          <span className="truncate">{label || placeholder}</span>
          <ChevronDown className="icon" />
        </button>
      }
      title={listTitle}
      value={value}
      options={options}
      {...menu}
    />
  )
}
