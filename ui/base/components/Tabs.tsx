import { RadioGroup, Tabs as Radix } from 'radix-ui'
import type { ComponentProps, ReactNode } from 'react'
import type { Option } from './Picker'

/** Holds a `TabList` and one `TabPanel` for each of its tabs. */
export function Tabs<Value extends string>({
  value,
  onChange,
  className,
  children,
}: {
  value: Value
  onChange: (value: Value) => void
  className?: string
  children: ReactNode
}) {
  return (
    <Radix.Root value={value} onValueChange={next => onChange(next as Value)} className={className}>
      {children}
    </Radix.Root>
  )
}

/** The row of tabs; `segmented` is the look for two variants of one form. */
export function TabList({
  tabs,
  segmented,
  className,
  onClick,
}: {
  tabs: readonly Option<string>[]
  segmented?: boolean
  className?: string
  /** Also called for the tab that is open already. */
  onClick?: () => void
}) {
  return (
    <Radix.List className={`${segmented ? 'segmented' : 'tabs'} ${className ?? ''}`} onClick={onClick}>
      {tabs.map(tab => (
        <Radix.Trigger key={tab.value} value={tab.value} className={segmented ? 'segment' : 'tab'}>
          {tab.label}
        </Radix.Trigger>
      ))}
    </Radix.List>
  )
}

/** The Tab key moves the focus from the tabs to what can be used or scrolled in the panel, not to the panel itself. */
export const TabPanel = (panel: ComponentProps<typeof Radix.Content>) => (
  <Radix.Content tabIndex={-1} {...panel} />
)

/** Looks like tabs, but narrows or rearranges one list in place of opening panels. */
export function FilterTabs<Value extends string>({
  label,
  value,
  options,
  onChange,
}: {
  label: string
  value: Value
  options: readonly Option<Value>[]
  onChange: (value: Value) => void
}) {
  return (
    <RadioGroup.Root
      className="tabs"
      aria-label={label}
      value={value}
      onValueChange={next => onChange(next as Value)}
    >
      {options.map(option => (
        <RadioGroup.Item key={option.value} value={option.value} className="tab">
          {option.label}
        </RadioGroup.Item>
      ))}
    </RadioGroup.Root>
  )
}
