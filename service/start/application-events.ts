import { app, BrowserWindow } from 'electron'
import { setTimeout as delay } from 'node:timers/promises'
import { relaunch } from '../desktop/app-image'
import { destroyTray, ensureTray } from '../desktop/tray'
import { shutdownUsbNativeHost } from '../device/usb-native-host'
import { writeMainCrashLog, writeMainCrashLogSync } from '../core/crash-log'
import { showRecordedError } from './error-box'
import { recordGpuCrash } from './gpu-fallback'
import type { Services } from '../services'
import { initialize } from './initialize'
import { logger } from '../core/logger'
import { createMainWindow, focusMainWindow, getMainWindow, isMeetingRecorded } from './main-window'
import { stopNetworkMonitor } from './network-monitor'
import { stopPackagedRendererLocalServer } from '../core/packaged-renderer-local-server'
import { isQuitting, setQuitting } from '../core/quitting'
import { loadMainWindowContents } from './ui-loading'
import { ensureWindowsConsoleUtf8 } from '../core/windows-console'

const WINDOWS_APP_USER_MODEL_ID = 'app.volmerin.desktop'
const LAST_WORDS_MS = 1000
const GATEWAY_PATIENCE_MS = 5000

/** Handles the application's events, from its start to its quit: second starts, closed windows, crashed processes. */
export function registerApplicationEvents(): void {
  let services: Services | undefined
  let starting = true

  writeMainCrashLog('main: single-instance lock OK; waiting until the application is ready, no window before')
  if (process.platform === 'win32') app.setAppUserModelId(WINDOWS_APP_USER_MODEL_ID)

  app.on('child-process-gone', (_event, details) => {
    writeMainCrashLog(`child-process-gone: ${JSON.stringify(details)}`)
    if (details.type === 'GPU') recordGpuCrash()
    logger.error('child-process-gone:', details)
    logger.flushLogBufferSync()
  })

  app.on('second-instance', () => {
    logger.info('Second Kelvane instance detected; redirecting to the existing window')
    const window = getMainWindow()
    if (window && !window.isDestroyed()) {
      ensureTray(window)
      focusMainWindow()
    } else if (!starting) {
      // During the start nothing is done here: the window is about to appear.
      logger.warn('Second instance: 主窗口已销毁，重启应用以恢复界面')
      relaunch()
    }
  })

  app.once('ready', () => {
    ensureWindowsConsoleUtf8()
    void initialize(created => {
      services = created
    })
      .catch(reportFailedStart)
      .finally(() => {
        starting = false
      })
    app.on('activate', () => {
      if (BrowserWindow.getAllWindows().length > 0) focusMainWindow()
      else if (!starting) loadMainWindowContents(createMainWindow())
    })
  })

  app.on('window-all-closed', () => {
    if (process.platform === 'darwin') return
    if (!isQuitting()) {
      logger.warn('window-all-closed：所有窗口已关闭，退出主进程（避免无界面僵尸进程阻塞升级安装）')
      logger.flushLogBufferSync()
    }
    app.quit()
  })

  app.on('before-quit', () => shutDown(services))
  app.on('will-quit', stopNetworkMonitor)
  letWorkEnd(() => services)
}

/**
 * Delays the end of the process, after that of its windows, for what would suffer from it: a page ends the meeting that
 * it records as it closes, and the cloud would never hear of it. A gateway that is killed while it exchanges a plugin
 * keeps its next start waiting for minutes.
 */
function letWorkEnd(getServices: () => Services | undefined): void {
  let isRecorded = false
  // Asked before the windows close: a closed page has no meeting any more.
  app.on('before-quit', () => (isRecorded = isMeetingRecorded()))
  app.on('will-quit', event => {
    const gateway = getServices()?.gatewayManager
    const hasGateway = gateway !== undefined && gateway.getStatus().state !== 'stopped'
    if (!isRecorded && !hasGateway) return
    event.preventDefault()
    const gatewayEnds = hasGateway && Promise.race([gateway.stop(), delay(GATEWAY_PATIENCE_MS)])
    void Promise.all([isRecorded && delay(LAST_WORDS_MS), gatewayEnds]).then(() => app.exit())
  })
}

export function reportFailedStart(error: unknown): void {
  const { message, stack } = error instanceof Error ? error : { message: String(error) }
  writeMainCrashLogSync(`initialize failed: ${stack ?? message}`)
  logger.error('Application initialization failed:', error)
  showRecordedError('startFailed', message)
}

/** Stops all services in order, without waiting for any: a service that hangs must not delay the quit. */
function shutDown(services: Services | undefined): void {
  setQuitting()
  shutdownUsbNativeHost()
  // macOS forgets the place of an icon that is destroyed, and removes it with the process.
  if (process.platform !== 'darwin') setImmediate(() => destroyTray())
  stopPackagedRendererLocalServer()
  services?.eventBus.closeAll()
  services?.hostApiServer?.close()
  services?.gatewayManager
    .stop()
    .catch((error: unknown) => logger.warn('gatewayManager.stop() error during quit:', error))
}
