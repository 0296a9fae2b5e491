import { ContextMenu as Radix } from 'radix-ui'
import type { ComponentProps, ReactNode } from 'react'
import { classes } from './classes'
import type { Icon } from './icons'

/** Opens a menu at the pointer on a right click on `target`, which must be one element. */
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
    <Radix.Root>
      <Radix.Trigger asChild>{target}</Radix.Trigger>
      <Radix.Portal>
        <Radix.Content className="menu" aria-label={label} collisionPadding={8}>
          {children}
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  )
}

export function MenuItem({
  icon: Icon,
  danger,
  children,
  ...item
}: ComponentProps<typeof Radix.Item> & { icon: Icon; danger?: boolean }) {
  return (
    <Radix.Item {...item} className={classes('menu-item', danger && 'menu-item-danger')}>
      <Icon className="icon" />
      {children}
    </Radix.Item>
  )
}
