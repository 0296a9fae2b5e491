import { ContextMenu as Context, DropdownMenu } from 'radix-ui'
import { createContext, use, type ComponentProps, type ReactNode } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'

/** The same items stand in both kinds of menu, and close the one they stand in. */
const AtPointer = createContext(false)

/** A menu that opens under its trigger, one button. */
export function Menu({ trigger, children }: { trigger: ReactNode; children: ReactNode }) {
  return (
    <DropdownMenu.Root>
      <DropdownMenu.Trigger asChild>{trigger}</DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content className="menu" align="end" sideOffset={4} collisionPadding={8}>
          {children}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  )
}

/** A menu at the pointer, for a right click on `target`, one element. */
export function ContextMenu({
  target,
  label,
  children,
}: {
  target: ReactNode
  label: string
  children: ReactNode
}) {
  return (
    <Context.Root>
      <Context.Trigger asChild>{target}</Context.Trigger>
      <Context.Portal>
        <Context.Content className="menu" aria-label={label} collisionPadding={8}>
          <AtPointer value={true}>{children}</AtPointer>
        </Context.Content>
      </Context.Portal>
    </Context.Root>
  )
}

export function MenuItem({
  icon: Icon,
  danger,
  children,
  ...item
}: ComponentProps<typeof DropdownMenu.Item> & { icon?: Icon; danger?: boolean }) {
  const Item = use(AtPointer) ? Context.Item : DropdownMenu.Item
  return (
    <Item {...item} className={classes('menu-item', danger && 'menu-item-danger')}>
      {Icon && <Icon className="icon" />}
      {children}
    </Item>
  )
}
