import {
  BrowserWindow,
  nativeImage,
  nativeTheme,
  screen,
  type NativeImage,
  type RenderProcessGoneDetails,
} from 'electron'
import { join } from 'node:path'
import { closeIntoTray } from '../desktop/close-into-tray'
import { attachUsbHotplugWatcher } from '../device/usb-hotplug-watcher'
import { attachUsbNativeUnresponsiveMonitor } from '../device/usb-native-host'
import { registerMeetingHudHandlers } from '../meeting-hud/window-manager'
import { bringForward } from '../core/bring-forward'
import { isUsbDeviceDetectEnabled } from '../core/build-switches'
import { writeMainCrashLog } from '../core/crash-log'
import { getIconsDir } from '../core/folders'
import { logger } from '../core/logger'
import { isQuitting } from '../core/quitting'
import { push } from '../core/request-channel'
import { getSetting } from '../core/settings'
import { keepPageInPlace, UI_WEB_PREFERENCES } from '../core/ui-window'
import { resolveWindowSizeConstraints } from './window-size'

const WINDOW_BACKGROUND_LIGHT = '#F5F7FA'
const WINDOW_BACKGROUND_DARK = '#151920'

const RELOAD_DELAY_MS = 300
const LAST_WORDS_MS = 500
const REASONS_TO_RELOAD: RenderProcessGoneDetails['reason'][] = ['crashed', 'oom', 'killed', 'abnormal-exit']

let mainWindow: BrowserWindow | null = null
let isRecording = () => false
let startupWindowBackgroundColor = WINDOW_BACKGROUND_LIGHT

/** The main window, or null before it is created and after it was closed. */
export function getMainWindow(): BrowserWindow | null {
  return mainWindow
}

export const isMeetingRecorded = (): boolean => isRecording()

/** Whether somebody can see a window of ours, or a meeting is being recorded. */
export function isInUse(): boolean {
  const isSeen = (window: BrowserWindow) => window.isVisible() && !window.isMinimized()
  return isRecording() || BrowserWindow.getAllWindows().some(isSeen)
}

export function focusMainWindow(): void {
  if (mainWindow) bringForward(mainWindow)
}

/** Chooses the colour that a window shows before its page is drawn, by the user's theme. */
export async function chooseWindowBackground(): Promise<void> {
  const theme = await getSetting('theme').catch(() => 'light')
  const dark = theme === 'dark' || (theme === 'system' && nativeTheme.shouldUseDarkColors)
  startupWindowBackgroundColor = dark ? WINDOW_BACKGROUND_DARK : WINDOW_BACKGROUND_LIGHT
}

/** Creates the main window. The caller loads its page; the window appears when the page is ready to be shown. */
export function createMainWindow(): BrowserWindow {
  const window = createWindow()
  isRecording = registerMeetingHudHandlers(window).isMeetingSessionActive
  window.once('ready-to-show', () => {
    if (window === mainWindow) window.show()
  })
  window.on('close', event => {
    if (isQuitting()) return
    event.preventDefault()
    const recording = isRecording()
    push(window, 'window:closing', recording)
    if (!recording) return closeIntoTray(window)
    // A hidden window would go on recording, so the page asks the user, as it does after a click on its own close
    // button.
    bringForward(window)
  })
  // Windows shuts down or signs its user out, and may end the process as soon as this handler returns. It waits for the
  // page to end its meeting.
  window.on('session-end', () => {
    push(window, 'window:closing', false)
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, LAST_WORDS_MS)
  })
  window.once('closed', () => {
    if (window === mainWindow) mainWindow = null
  })
  mainWindow = window
  if (isUsbDeviceDetectEnabled()) attachUsbHotplugWatcher(window)
  attachUsbNativeUnresponsiveMonitor(window)
  return window
}

function createWindow(): BrowserWindow {
  const { width: areaWidth, height: areaHeight } = screen.getPrimaryDisplay().workAreaSize
  const { preferMaximized, ...size } = resolveWindowSizeConstraints(areaWidth, areaHeight)
  const icon = getAppIcon()
  const window = new BrowserWindow({
    ...size,
    ...frame(),
    ...(icon && { icon }),
    show: false,
    backgroundColor: startupWindowBackgroundColor,
    webPreferences: UI_WEB_PREFERENCES,
  })
  if (preferMaximized) {
    window.once('ready-to-show', () => {
      if (!window.isDestroyed() && !window.isMaximized()) window.maximize()
    })
  }
  keepPageInPlace(window)
  reviveLostPage(window)
  return window
}

/** On macOS the window has the system's frame and buttons. Elsewhere the page draws the title bar. */
function frame(): Electron.BrowserWindowConstructorOptions {
  return process.platform === 'darwin'
    ? { titleBarStyle: 'hiddenInset', trafficLightPosition: { x: 16, y: 16 } }
    : { frame: false }
}

/** The window's icon. macOS takes it from the application bundle instead. */
function getAppIcon(): NativeImage | undefined {
  const names = { darwin: [], win32: ['icon.ico', 'icon.png'] }[process.platform as string] ?? ['icon.png']
  return names
    .map(name => nativeImage.createFromPath(join(getIconsDir(), name)))
    .find(image => !image.isEmpty())
}

function reviveLostPage(window: BrowserWindow): void {
  const { webContents } = window
  webContents.on('did-fail-load', (_event, code, desc, url) =>
    logger.error('Renderer did-fail-load:', { code, desc, url }),
  )
  webContents.on('render-process-gone', (_event, details) => {
    writeMainCrashLog(`render-process-gone: ${JSON.stringify(details)}`)
    logger.error('Renderer process gone:', details)
    logger.flushLogBufferSync()
    if (!REASONS_TO_RELOAD.includes(details.reason)) return
    setTimeout(() => {
      if (window.isDestroyed()) return
      try {
        webContents.reload()
        logger.info('已在 render-process-gone 后尝试 reload 渲染进程')
      } catch (error) {
        logger.warn('render-process-gone 后 reload 失败:', error)
      }
    }, RELOAD_DELAY_MS)
  })
}
