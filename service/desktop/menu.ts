import { app, BrowserWindow, Menu, shell, type MenuItemConstructorOptions } from 'electron'
import { DOCUMENTATION_URL, ISSUES_URL, RUNTIME_DOCUMENTATION_URL } from '#contract/build-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { HUD_PATH } from '#contract/meeting-hud'
import { getUiLanguage } from '../core/settings'
import { push } from '../core/request-channel'

const ZOOM_STEP = 0.1
const SMALLEST_ZOOM = 0.25
const LARGEST_ZOOM = 3

interface WindowTexts {
  minimize: string
  maximize: string
  close: string
}

const ENGLISH: WindowTexts = { minimize: 'Minimize', maximize: 'Maximize', close: 'Close' }

/** All languages without texts here get the English ones. */
const MENU_STRINGS: Partial<Record<string, WindowTexts>> = {
  zh: { minimize: '最小化', maximize: '最大化', close: '关闭' },
  ja: { minimize: '最小化', maximize: '最大化', close: '閉じる' },
  ru: { minimize: 'Свернуть', maximize: 'Развернуть', close: 'Закрыть' },
}

/** The user's language. As long as it is null, the menu speaks the system's. */
let menuLanguage: string | null = null

export function initMenuLanguage(): void {
  try {
    menuLanguage = getUiLanguage()
  } catch {
    // The menu stays in the system's language.
  }
}

export async function setMenuLanguage(language: string): Promise<void> {
  menuLanguage = resolveSupportedLanguage(language)
  await createMenu()
}

export async function createMenu(): Promise<void> {
  const language = menuLanguage ?? resolveSupportedLanguage(app.getLocale())
  Menu.setApplicationMenu(Menu.buildFromTemplate(menuTemplate(process.platform === 'darwin', language)))
}

const separator: MenuItemConstructorOptions = { type: 'separator' }

export function menuTemplate(isMac: boolean, language: string): MenuItemConstructorOptions[] {
  return [
    ...(isMac ? [applicationMenu()] : []),
    {
      label: 'File',
      submenu: [page('New Chat', 'CmdOrCtrl+N', '/chat'), separator, { role: isMac ? 'close' : 'quit' }],
    },
    { label: 'Edit', submenu: editItems(isMac) },
    { label: 'View', submenu: viewItems() },
    {
      label: 'Navigate',
      submenu: [
        page('Dashboard', 'CmdOrCtrl+1', '/'),
        page('Chat', 'CmdOrCtrl+2', '/chat'),
        page('Channels', 'CmdOrCtrl+3', '/channels'),
        page('Skills', 'CmdOrCtrl+4', '/skills'),
        page('Cron Tasks', 'CmdOrCtrl+5', '/cron'),
        page('Settings', 'CmdOrCtrl+,', '/settings'),
      ],
    },
    { label: 'Window', submenu: isMac ? macWindowItems() : windowItems(MENU_STRINGS[language] ?? ENGLISH) },
    {
      role: 'help',
      submenu: [
        website('Documentation', DOCUMENTATION_URL),
        website('Report Issue', ISSUES_URL),
        separator,
        website('OpenClaw Documentation', RUNTIME_DOCUMENTATION_URL),
      ],
    },
  ]
}

function applicationMenu(): MenuItemConstructorOptions {
  return {
    label: app.name,
    submenu: [
      { role: 'about' },
      separator,
      page('Preferences...', 'Cmd+,', '/settings'),
      separator,
      { role: 'services' },
      separator,
      { role: 'hide' },
      { role: 'hideOthers' },
      { role: 'unhide' },
      separator,
      { role: 'quit' },
    ],
  }
}

function editItems(isMac: boolean): MenuItemConstructorOptions[] {
  return [
    { role: 'undo' },
    { role: 'redo' },
    separator,
    { role: 'cut' },
    { role: 'copy' },
    { role: 'paste' },
    ...(isMac ? [{ role: 'pasteAndMatchStyle' } as const] : []),
    { role: 'delete' },
    ...(isMac ? [] : [separator]),
    { role: 'selectAll' },
  ]
}

function viewItems(): MenuItemConstructorOptions[] {
  const zoom = (change: (factor: number) => number) => (window: BrowserWindow) =>
    window.webContents.setZoomFactor(change(window.webContents.getZoomFactor()))
  return [
    command('Reload', window => window.webContents.reload()),
    command('Force Reload', window => window.webContents.reloadIgnoringCache()),
    command('Toggle DevTools', window => window.webContents.toggleDevTools()),
    separator,
    command(
      'Reset Zoom',
      zoom(() => 1),
    ),
    command(
      'Zoom In',
      zoom(factor => Math.min(factor + ZOOM_STEP, LARGEST_ZOOM)),
    ),
    command(
      'Zoom Out',
      zoom(factor => Math.max(factor - ZOOM_STEP, SMALLEST_ZOOM)),
    ),
    separator,
    { role: 'togglefullscreen' },
  ]
}

function macWindowItems(): MenuItemConstructorOptions[] {
  return [{ role: 'minimize' }, { role: 'zoom' }, separator, { role: 'front' }, separator, { role: 'window' }]
}

function windowItems(texts: WindowTexts): MenuItemConstructorOptions[] {
  return [
    command(texts.minimize, window => window.minimize(), 'Ctrl+M'),
    command(texts.maximize, window => (window.isMaximized() ? window.unmaximize() : window.maximize())),
    separator,
    command(texts.close, window => window.close(), 'Alt+F4'),
  ]
}

/** A menu item that acts on the window in front, and does nothing when no window of the application is. */
function command(
  label: string,
  act: (window: BrowserWindow) => void,
  accelerator?: string,
): MenuItemConstructorOptions {
  const click = () => {
    const window = BrowserWindow.getFocusedWindow()
    if (window) act(window)
  }
  return { label, accelerator, click }
}

function page(label: string, accelerator: string, path: string): MenuItemConstructorOptions {
  return command(
    label,
    window => {
      // In the floating meeting window the page would replace the recording controls.
      if (!window.webContents.getURL().includes(`#${HUD_PATH}`)) push(window, 'navigate', path)
    },
    accelerator,
  )
}

function website(label: string, address: string): MenuItemConstructorOptions {
  return { label, click: () => void shell.openExternal(address) }
}
