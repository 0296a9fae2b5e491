import { ChevronDown } from 'lucide-react'
import type { Option } from '../../base/components/Picker'
import { ChoiceMenu } from '../../base/components/ChoiceMenu'

/** A language as a word of a sentence, which opens a list of languages; looks like a `Picker`. */
export function HudLanguagePicker({
  value,
  options,
  placeholder,
  listTitle,
  dataTestId,
  ...menu
}: {
  /** A language's code, which is shown itself if it isn't among the options. */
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
