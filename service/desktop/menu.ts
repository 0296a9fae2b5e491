import { app, BrowserWindow, Menu, shell, type MenuItemConstructorOptions } from 'electron'
import type { LanguageCode } from '#contract/app-settings'
import { DOCUMENTATION_URL, ISSUES_URL, RUNTIME_DOCUMENTATION_URL } from '#contract/build-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { HUD_PATH } from '#contract/meeting-hud'
import { getUiLanguage } from '../core/settings'
import { push } from '../core/request-channel'
import { SERVICE_TEXTS, type ServiceTexts } from '../texts/service-texts'

type MenuTexts = ServiceTexts['menu']

const ZOOM_STEP = 0.1
const SMALLEST_ZOOM = 0.25
const LARGEST_ZOOM = 3

/** The user's language. As long as it is null, the menu speaks the system's. */
let menuLanguage: LanguageCode | null = null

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
  const texts = SERVICE_TEXTS[menuLanguage ?? resolveSupportedLanguage(app.getLocale())].menu
  Menu.setApplicationMenu(Menu.buildFromTemplate(menuTemplate(process.platform === 'darwin', texts)))
}

const separator: MenuItemConstructorOptions = { type: 'separator' }

export function menuTemplate(isMac: boolean, texts: MenuTexts): MenuItemConstructorOptions[] {
  return [
    ...(isMac ? [applicationMenu(texts)] : []),
    {
      label: texts.file,
      submenu: [
        page(texts.newChat, 'CmdOrCtrl+N', '/chat?new'),
        separator,
        isMac ? { role: 'close', label: texts.closeWindow } : { role: 'quit', label: texts.quit },
      ],
    },
    { label: texts.edit, submenu: editItems(isMac, texts) },
    { label: texts.view, submenu: viewItems(texts) },
    {
      label: texts.navigate,
      submenu: [
        page(texts.dashboard, 'CmdOrCtrl+1', '/'),
        page(texts.chat, 'CmdOrCtrl+2', '/chat'),
        page(texts.channels, 'CmdOrCtrl+3', '/channels'),
        page(texts.skills, 'CmdOrCtrl+4', '/skills'),
        page(texts.tasks, 'CmdOrCtrl+5', '/cron'),
        page(texts.settings, 'CmdOrCtrl+,', '/settings'),
      ],
    },
    { label: texts.window, submenu: isMac ? macWindowItems(texts) : windowItems(texts) },
    {
      role: 'help',
      label: texts.help,
      submenu: [
        website(texts.documentation, DOCUMENTATION_URL),
        website(texts.reportIssue, ISSUES_URL),
        separator,
        website(texts.runtimeDocumentation, RUNTIME_DOCUMENTATION_URL),
      ],
    },
  ]
}

function applicationMenu(texts: MenuTexts): MenuItemConstructorOptions {
  return {
    label: app.name,
    submenu: [
      { role: 'about', label: texts.about },
      separator,
      page(texts.preferences, 'Cmd+,', '/settings'),
      separator,
      { role: 'services', label: texts.services },
      separator,
      { role: 'hide', label: texts.hide },
      { role: 'hideOthers', label: texts.hideOthers },
      { role: 'unhide', label: texts.showAll },
      separator,
      { role: 'quit', label: texts.quit },
    ],
  }
}

function editItems(isMac: boolean, texts: MenuTexts): MenuItemConstructorOptions[] {
  return [
    { role: 'undo', label: texts.undo },
    { role: 'redo', label: texts.redo },
    separator,
    { role: 'cut', label: texts.cut },
    { role: 'copy', label: texts.copy },
    { role: 'paste', label: texts.paste },
    ...(isMac ? [{ role: 'pasteAndMatchStyle', label: texts.pasteAndMatchStyle } as const] : []),
    { role: 'delete', label: texts.delete },
    ...(isMac ? [] : [separator]),
    { role: 'selectAll', label: texts.selectAll },
  ]
}

function viewItems(texts: MenuTexts): MenuItemConstructorOptions[] {
  const zoom = (change: (factor: number) => number) => (window: BrowserWindow) =>
    window.webContents.setZoomFactor(change(window.webContents.getZoomFactor()))
  return [
    command(texts.reload, window => window.webContents.reload()),
    command(texts.forceReload, window => window.webContents.reloadIgnoringCache()),
    command(texts.developerTools, window => window.webContents.toggleDevTools()),
    separator,
    command(
      texts.resetZoom,
      zoom(() => 1),
    ),
    command(
      texts.zoomIn,
      zoom(factor => Math.min(factor + ZOOM_STEP, LARGEST_ZOOM)),
    ),
    command(
      texts.zoomOut,
      zoom(factor => Math.max(factor - ZOOM_STEP, SMALLEST_ZOOM)),
    ),
    separator,
    { role: 'togglefullscreen', label: texts.fullScreen },
  ]
}

function macWindowItems(texts: MenuTexts): MenuItemConstructorOptions[] {
  return [
    { role: 'minimize', label: texts.minimize },
    { role: 'zoom', label: texts.zoom },
    separator,
    { role: 'front', label: texts.bringAllToFront },
    separator,
    { role: 'window', label: texts.window },
  ]
}

function windowItems(texts: MenuTexts): MenuItemConstructorOptions[] {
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
