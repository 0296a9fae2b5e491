import type { Menu, NativeImage, Rectangle, Tray as ElectronTray } from 'electron'
import { EventEmitter } from 'node:events'
import { clickItem, listItems, type MenuEntry } from './menu'

/** The icons in the notification area, oldest first. */
const icons: Tray[] = []

export class Tray
  extends EventEmitter
  implements
    Pick<ElectronTray, 'setContextMenu' | 'setToolTip' | 'isDestroyed' | 'destroy' | 'getBounds' | 'getGUID'>
{
  menu: Menu | null = null
  tooltip = ''

  constructor(
    image: NativeImage | string,
    private readonly guid?: string,
  ) {
    super()
    if (typeof image !== 'string' && image.isEmpty()) throw new Error('A tray icon needs an image')
    icons.push(this)
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu
  }

  setToolTip(text: string): void {
    this.tooltip = text
  }

  isDestroyed(): boolean {
    return !icons.includes(this)
  }

  getBounds(): Rectangle {
    return { x: 0, y: 0, width: 32, height: 32 }
  }

  getGUID(): string | null {
    return this.guid ?? null
  }

  destroy(): void {
    const index = icons.indexOf(this)
    if (index >= 0) icons.splice(index, 1)
  }
}

export function trayState(): { tooltip: string; items: MenuEntry[] } | null {
  const icon = icons.at(-1)
  return icon ? { tooltip: icon.tooltip, items: listItems(icon.menu) } : null
}

export function clickTray(event: 'click' | 'double-click' | 'right-click' = 'click'): void {
  icons.at(-1)?.emit(event)
}

export function clickTrayItem(path: string): void {
  clickItem(icons.at(-1)?.menu ?? null, path)
}
