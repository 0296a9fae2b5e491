import type { LanguageCode } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { join } from 'node:path'
import { app, Menu, nativeImage, Tray, type BrowserWindow, type NativeImage } from 'electron'
import { bringForward } from '../core/bring-forward'
import { getIconsDir } from '../core/folders'
import { withoutFullScreen } from '../core/full-screen'
import { logger } from '../core/logger'
import { getUiLanguage } from '../core/settings'
import { push } from '../core/request-channel'
import { SERVICE_TEXTS, type ServiceTexts } from '../texts/service-texts'
import { isCurrentExecutableCodeSigned } from './code-signing'

/** Under this identity Windows and macOS remember where the user put the icon. */
const TRAY_GUID = 'C4E8A91D-6B2F-4D73-9E15-8A0F3C7B5D21'

let tray: Tray | null = null
let trayMainWindow: BrowserWindow | null = null
/** The user's language. As long as it is null, the tray speaks the system's. */
let trayLanguage: LanguageCode | null = null

/** Gives the main window its tray icon. Null when the system refuses one or the image is missing. */
export function createTray(window: BrowserWindow): Tray | null {
  if (tray) {
    try {
      attachTrayToWindow(tray, window)
      return tray
    } catch (error) {
      logger.warn('已有托盘重新绑定失败，将销毁后重建:', error)
      destroyTray()
    }
  }
  const image = loadTrayIconImage()
  if (!image) return null
  try {
    tray = instantiateTray(image)
    attachTrayToWindow(tray, window)
    followChosenLanguage()
    logCreation(tray)
    return tray
  } catch (error) {
    logger.error('创建系统托盘失败:', error)
    discard(tray)
    tray = null
    return null
  }
}

/** Makes a tray icon where there is none, and returns whether there is one afterwards. */
export function ensureTray(window: BrowserWindow): boolean {
  return window.isDestroyed() ? hasTray() : createTray(window) !== null
}

/**
 * Replaces the tray icon, since the system's notification area may have lost the old one. macOS loses none, but forgets
 * the place of an icon that is destroyed.
 */
export function recreateTray(window: BrowserWindow): boolean {
  if (window.isDestroyed()) return false
  if (process.platform !== 'darwin') destroyTray()
  return createTray(window) !== null
}

export function destroyTray(): void {
  tray?.destroy()
  tray = null
}

export function hasTray(): boolean {
  return tray !== null
}

export function setTrayLanguage(language: string): void {
  trayLanguage = resolveSupportedLanguage(language)
  if (tray && trayMainWindow && !trayMainWindow.isDestroyed()) showTexts(tray, trayMainWindow)
}

function followChosenLanguage(): void {
  try {
    setTrayLanguage(getUiLanguage())
  } catch {
    // The tray stays in the system's language.
  }
}

function attachTrayToWindow(icon: Tray, window: BrowserWindow): void {
  trayMainWindow = window
  showTexts(icon, window)
  bindTrayWindowEvents(icon, window)
}

function showTexts(icon: Tray, window: BrowserWindow): void {
  const texts = SERVICE_TEXTS[trayLanguage ?? resolveSupportedLanguage(app.getLocale())].tray
  icon.setContextMenu(buildTrayMenu(window, texts))
  icon.setToolTip(texts.tooltipBase)
}

function buildTrayMenu(window: BrowserWindow, texts: ServiceTexts['tray']): Menu {
  const openSettings = () => {
    bringForward(window)
    push(window, 'navigate', '/settings')
  }
  const checkUpdates = () => {
    bringForward(window)
    push(window, 'update:check')
  }
  return Menu.buildFromTemplate([
    { label: texts.show, click: () => bringForward(window) },
    { type: 'separator' },
    { label: texts.quickActions, submenu: [{ label: texts.openSettings, click: openSettings }] },
    { type: 'separator' },
    { label: texts.checkUpdates, click: checkUpdates },
    { type: 'separator' },
    { label: texts.quit, click: () => app.quit() },
  ])
}

function bindTrayWindowEvents(icon: Tray, window: BrowserWindow): void {
  // On macOS a click opens the menu, and must do nothing else.
  if (process.platform === 'darwin') return
  icon.removeAllListeners('click')
  icon.removeAllListeners('double-click')
  icon.on('click', () => {
    // A minimised window counts as visible on some systems.
    if (window.isDestroyed() || !window.isVisible() || window.isMinimized()) bringForward(window)
    else withoutFullScreen(window, () => window.hide())
  })
  icon.on('double-click', () => bringForward(window))
}

function loadTrayIconImage(): NativeImage | null {
  const folder = getIconsDir()
  const preferred = { win32: 'icon.ico', darwin: 'tray-icon-Template.png' }[process.platform as string]
  let image = nativeImage.createFromPath(join(folder, preferred ?? '32x32.png'))
  if (image.isEmpty()) image = nativeImage.createFromPath(join(folder, 'icon.png'))
  if (image.isEmpty()) {
    logger.error(
      '托盘图标加载失败，已跳过托盘（请检查 extraResources 是否包含 resources/icons）',
      folder,
      process.platform,
    )
    return null
  }
  if (process.platform === 'darwin') image.setTemplateImage(true)
  return image
}

/** Makes the icon with its fixed identity, which Windows accepts only from a signed program. */
function instantiateTray(image: NativeImage): Tray {
  if (process.platform === 'darwin' && app.isPackaged) return new Tray(image, TRAY_GUID)
  if (process.platform !== 'win32' || !isCurrentExecutableCodeSigned()) return new Tray(image)
  try {
    const icon = new Tray(image, TRAY_GUID)
    if (isTrayBoundsVisible(icon)) return icon
    logger.warn('带 GUID 托盘 bounds 为空，回退为无 GUID')
    discard(icon)
  } catch (error) {
    logger.warn('带 GUID 创建托盘失败，回退为无 GUID:', error)
  }
  return new Tray(image)
}

function logCreation(icon: Tray): void {
  const packaged = app.isPackaged
  if (process.platform !== 'win32') return logger.info('系统托盘已创建', { packaged })
  const visible = isTrayBoundsVisible(icon)
  logger.info('系统托盘已创建', {
    packaged,
    codeSigned: isCurrentExecutableCodeSigned(),
    guid: icon.getGUID(),
    bounds: boundsOf(icon),
    visible,
  })
  if (!visible) {
    logger.warn(
      '托盘已创建但 bounds 为空，图标可能未出现在通知区；请检查任务栏溢出区「^」，或重启资源管理器后再试',
    )
  }
}

/** Windows gives an icon that it doesn't show an empty rectangle. */
function isTrayBoundsVisible(icon: Tray): boolean {
  const bounds = boundsOf(icon)
  return !bounds || (bounds.width > 0 && bounds.height > 0)
}

function boundsOf(icon: Tray): Electron.Rectangle | null {
  try {
    return icon.getBounds()
  } catch {
    return null
  }
}

function discard(icon: Tray | null): void {
  try {
    icon?.destroy()
  } catch {
    // An icon that can't be destroyed isn't used any more either.
  }
}
