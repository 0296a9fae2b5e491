import { Tooltip as Radix } from 'radix-ui'
import { useEffect, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { isKeyboardReturning } from './keyboard-place'

const DELAY_MS = 300

/** Stands once around the whole page. */
export function TooltipProvider({ children }: { children: ReactNode }) {
  return <Radix.Provider delayDuration={DELAY_MS}>{children}</Radix.Provider>
}

/** Shows `label` when the pointer rests on the child or the focus reaches it. The child must be one element. */
export function Tooltip({
  label,
  explains = false,
  side,
  children,
}: {
  label: string
  /** The label says more than the child's accessible name, so screen readers read it, too. */
  explains?: boolean
  side?: 'top' | 'right'
  children: ReactNode
}) {
  const [open, setOpen] = useState(false)
  useEffect(() => {
    if (!open) return
    // Close before the dialog around it gets the key: otherwise Escape would close only the tooltip.
    const close = ({ key }: KeyboardEvent) => key === 'Escape' && flushSync(() => setOpen(false))
    window.addEventListener('keydown', close, { capture: true })
    return () => window.removeEventListener('keydown', close, { capture: true })
  }, [open])
  return (
    <Radix.Root open={open} onOpenChange={setOpen}>
      <Radix.Trigger asChild onFocus={event => isKeyboardReturning() && event.preventDefault()}>
        {children}
      </Radix.Trigger>
      <Radix.Portal>
        <Radix.Content
          className="tooltip"
          side={side}
          sideOffset={6}
          collisionPadding={8}
          aria-label={explains ? undefined : ' '}
        >
          {label}
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  )
}
