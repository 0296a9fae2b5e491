import { Check } from 'lucide-react'
import { DropdownMenu } from 'radix-ui'
import { use, type ReactElement } from 'react'
import { withoutSigns } from '../i18n/isolate'
import { FormSaving } from './Input'
import { RESTING, type Option } from './Picker'

/**
 * A menu under or above its trigger, to choose one option. Unlike a `Picker`, it stays open while the window changes
 * its size, as the floating recording window does to make room for the menu.
 */
export function ChoiceMenu({
  trigger,
  title,
  value,
  options,
  emptyText,
  side = 'bottom',
  open,
  onOpenChange,
  onPick,
}: {
  /** One button. */
  trigger: ReactElement
  title: string
  value: string
  options: readonly Option<string>[]
  /** Shown when there are no options. */
  emptyText?: string
  side?: 'top' | 'bottom'
  /** Absent: the menu opens and closes by itself. */
  open?: boolean
  onOpenChange?: (open: boolean) => void
  onPick: (value: string) => void
}) {
  const isSaving = use(FormSaving)
  return (
    <DropdownMenu.Root open={open} onOpenChange={onOpenChange}>
      <DropdownMenu.Trigger asChild {...(isSaving && RESTING)}>
        {trigger}
      </DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          className="menu choice-menu"
          aria-label={title}
          side={side}
          align="end"
          sideOffset={6}
          collisionPadding={8}
        >
          <DropdownMenu.RadioGroup value={value} onValueChange={onPick}>
            <DropdownMenu.Label className="menu-label">{title}</DropdownMenu.Label>
            {options.map(option => (
              <DropdownMenu.RadioItem
                key={option.value}
                value={option.value}
                textValue={withoutSigns(option.label)}
                className="menu-item"
              >
                <span className="truncate">{option.label}</span>
                <DropdownMenu.ItemIndicator asChild>
                  <Check className="icon check" />
                </DropdownMenu.ItemIndicator>
              </DropdownMenu.RadioItem>
            ))}
          </DropdownMenu.RadioGroup>
          {options.length === 0 && emptyText && <p className="menu-label">{emptyText}</p>}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  )
}
