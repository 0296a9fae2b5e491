import type { Input, Menu as ElectronMenu, MenuItem, MenuItemConstructorOptions } from 'electron'
import { app } from './app'

/** A menu item as the terminal and the tests see it. */
export interface MenuEntry {
  /** The labels that lead to the item, joined by " > ". */
  path: string
  label: string
  enabled: boolean
  checked?: boolean
}

/** Labels of the items that Electron itself carries out. Here only Quit works; the others are disabled. */
const ROLE_LABELS: Record<string, string> = {
  copy: 'Copy',
  cut: 'Cut',
  delete: 'Delete',
  help: 'Help',
  paste: 'Paste',
  quit: 'Quit',
  redo: 'Redo',
  selectAll: 'Select All',
  togglefullscreen: 'Toggle Full Screen',
  undo: 'Undo',
}

let applicationMenu: ElectronMenu | null = null

export const Menu: Pick<typeof ElectronMenu, 'buildFromTemplate' | 'setApplicationMenu'> = {
  buildFromTemplate: template => ({ items: template.map(toItem) }) as ElectronMenu,
  setApplicationMenu: menu => void (applicationMenu = menu),
}

export function menuState(): MenuEntry[] {
  return listItems(applicationMenu)
}

export function clickMenuItem(path: string): void {
  clickItem(applicationMenu, path)
}

/** Picks the application menu's item with these keys and answers whether there is one. */
export function pressMenuKeys(pressed: Pick<Input, 'control' | 'meta' | 'alt' | 'shift' | 'key'>): boolean {
  const { control, meta, alt, shift, key } = pressed
  const keys = [control && 'Ctrl', meta && 'Cmd', alt && 'Alt', shift && 'Shift', key.toUpperCase()]
  const wanted = keys.filter(Boolean).join('+')
  const commandKey = process.platform === 'darwin' ? 'Cmd' : 'Ctrl'
  const found = pickable(applicationMenu).find(
    ({ item }) => item.accelerator?.replace('CmdOrCtrl', commandKey) === wanted,
  )
  found?.item.click()
  return found !== undefined
}

/** Every item that can be picked, those of submenus in their place. */
export function listItems(menu: ElectronMenu | null): MenuEntry[] {
  return pickable(menu).map(({ path, item: { label, enabled, checked } }) => ({
    path,
    label,
    enabled,
    checked,
  }))
}

export function clickItem(menu: ElectronMenu | null, path: string): void {
  const found = pickable(menu).find(entry => entry.path === path)
  if (!found) throw new Error(`There is no menu item "${path}"`)
  if (found.item.enabled) found.item.click()
}

function pickable(menu: ElectronMenu | null | undefined, parents = ''): { path: string; item: MenuItem }[] {
  return (menu?.items ?? []).flatMap(item => {
    if (item.type === 'separator') return []
    const path = parents + item.label
    return item.submenu ? pickable(item.submenu, `${path} > `) : [{ path, item }]
  })
}

function toItem(options: MenuItemConstructorOptions | MenuItem): MenuItem {
  const { type, role, submenu, checked, accelerator } = options
  const click = role === 'quit' ? () => app.quit() : options.click
  const item: Partial<MenuItem> = {
    type,
    label: options.label ?? ROLE_LABELS[role ?? ''] ?? role,
    enabled: options.enabled ?? (click !== undefined || submenu !== undefined),
    checked,
    accelerator,
    click,
    submenu: Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : submenu,
  }
  return item as MenuItem
}
