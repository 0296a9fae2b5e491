import { app } from 'electron'
import { createTray, ensureTray, recreateTray } from '../desktop/tray'
import { registerUsbNativeIpc } from '../device/usb-native-host'
import { isOpenClawRuntimeEnabled } from '../core/build-switches'
import { writeMainCrashLog, writeMainCrashLogSync } from '../core/crash-log'
import { registerDevToolsShortcuts } from './dev-tools'
import { showErrorBox, tellUnreadSettings } from './error-box'
import { logger } from '../core/logger'
import { chooseWindowBackground, createMainWindow, getMainWindow } from './main-window'
import { installHeaderRules, installPermissionRule } from './network-rules'
import { startWinPackagedRendererLocalServerIfNeeded } from '../core/packaged-renderer-local-server'
import { answerProxyLogins, applyProxySettings } from '../core/proxy'
import { isQuitting } from '../core/quitting'
import type { ProviderService } from '../providers/provider-service'
import type { Services } from '../services'
import { answerWhenHandlersAreReady, markIpcHandlersReady } from './ready-latch'
import {
  getPackagedRendererDistDir,
  loadMainWindowContents,
  registerPackagedRendererProtocolOnce,
} from './ui-loading'

const HEARTBEAT_MS = 35_000
const TRAY_CHECK_MS = 60_000

/**
 * Starts the application, in the order that shows the user a window soonest: first the window and what it needs, then
 * its page, then the services. The page's requests wait for these.
 */
export async function initialize(onServices: (services: Services) => void): Promise<void> {
  writeMainCrashLog('initialize: entry')
  logger.init()
  answerWhenHandlersAreReady()
  registerUsbNativeIpc()
  startHeartbeat()
  logger.info('=== Kelvane Application Starting ===')
  logger.debug(
    `Runtime: platform=${process.platform}/${process.arch}, electron=${process.versions.electron}, node=${process.versions.node}, packaged=${app.isPackaged}`,
  )

  registerPackagedRendererProtocolOnce()
  try {
    await startWinPackagedRendererLocalServerIfNeeded(getPackagedRendererDistDir())
  } catch (error) {
    logger.warn('启动 Windows 本机打包渲染源失败，将回退自定义协议:', error)
  }
  installPermissionRule()
  answerProxyLogins()
  await applyProxySettings(undefined, { skipCloseConnections: true })
  await chooseWindowBackground()

  const mainWindow = createMainWindow()
  registerDevToolsShortcuts()
  if (!createTray(mainWindow)) {
    logger.error('启动时系统托盘创建失败，退出应用')
    app.quit()
    return
  }
  if (process.platform === 'win32') watchTray()
  installHeaderRules()
  logger.info('拦截器已就绪，开始加载主界面（IPC 由门闩兜底）')
  loadMainWindowContents(mainWindow)
  tellUnreadSettings()

  const criticalMs = stopwatch()
  const hostApi = import('../host-api/server')
  const [{ createServices }, { relayHostEvents }, { registerIpcHandlers }] = await Promise.all([
    import('./create-services'),
    import('./host-event-relays'),
    import('../ipc/ipc-handlers'),
  ])
  recordStep('主进程关键模块已加载', 'critical imports done', criticalMs())
  const hostApiMs = stopwatch()
  const { startHostApiServer } = await hostApi
  recordStep('Host API 模块已加载', 'host api module loaded', hostApiMs())
  const services = createServices()
  onServices(services)
  // Comes before the first request can be answered: a page that missed an event after its request would wait forever.
  relayHostEvents(services)
  registerIpcHandlers(services)
  services.hostApiServer = startHostApiServer(services)
  services.hostApiServer.on('error', exitWithoutHostApi)
  logger.info('IPC 与 Host API 已就绪，放行渲染进程排队的 invoke')
  markIpcHandlersReady()

  void warmUpProviders(services.providerService)
  void import('../gateway/python/package-mirrors').then(module => module.warmupNetworkOptimization())
  void import('../desktop/telemetry').then(module => module.initTelemetry())
  await setUpMenu()
  await startRuntime(services)
}

async function setUpMenu(): Promise<void> {
  const auxiliaryMs = stopwatch()
  const [launchAtStartup, menu] = await Promise.all([
    import('../desktop/launch-at-startup'),
    import('../desktop/menu'),
  ])
  logger.info(`辅助模块（更新/开机启动/菜单）已加载，耗时 ${auxiliaryMs()}ms`)
  setImmediate(async () => {
    try {
      menu.initMenuLanguage()
      await menu.createMenu()
      await launchAtStartup.syncLaunchAtStartupSettingFromStore()
    } catch (error) {
      logger.warn('延后执行开机启动同步或菜单失败:', error)
    }
  })
}

/** Installs and starts the agent runtime, in the builds that do so by themselves. */
async function startRuntime({ gatewayManager }: Services): Promise<void> {
  const isEnabled = isOpenClawRuntimeEnabled()
  if (!isEnabled)
    logger.info(
      'OpenClaw runtime disabled (KELVANE_RUNTIME_PROVISIONING=false)：跳过 Lobster / Gateway / CLI / workspace 预热',
    )
  const heavyMs = stopwatch()
  const provisioning = isEnabled ? await import('./runtime-provisioning') : undefined
  recordStep('后台重型模块已加载', 'heavy imports done', heavyMs())
  await provisioning?.provisionRuntime(gatewayManager)
}

/** Records a step of the start in both logs: the crash log survives a start that hangs. */
function recordStep(inLog: string, inCrashLog: string, ms: number): void {
  logger.info(`${inLog}，耗时 ${ms}ms`)
  writeMainCrashLog(`initialize: ${inCrashLog}, ms=${ms}`)
}

function stopwatch(): () => number {
  const begun = Date.now()
  return () => Date.now() - begun
}

/** Records in the crash log that the process still lives, which tells a start that hangs from one that crashed. */
function startHeartbeat(): void {
  const heartbeat = setTimeout(
    () => writeMainCrashLog('heartbeat: main still alive at +35s after critical imports'),
    HEARTBEAT_MS,
  )
  app.once('before-quit', () => clearTimeout(heartbeat))
}

/** Windows sometimes loses tray icons, and without its icon a hidden window can't be opened again. */
function watchTray(): void {
  const watchdog = setInterval(() => {
    const window = getMainWindow()
    if (isQuitting() || !window || window.isDestroyed()) return
    if (window.isVisible()) {
      ensureTray(window)
    } else if (!recreateTray(window)) {
      logger.warn('托盘看门狗：窗口已隐藏且重建托盘失败，退出应用以免无界面残留')
      app.quit()
    }
  }, TRAY_CHECK_MS)
  app.once('before-quit', () => clearInterval(watchdog))
}

/** Reads the accounts at model providers early, so that the page's first request for them is answered at once. */
async function warmUpProviders(providerService: ProviderService): Promise<void> {
  const ms = stopwatch()
  try {
    await providerService.listAccounts()
    logger.info(`首次交互预热完成（provider listAccounts），耗时 ${ms()}ms`)
  } catch (error) {
    logger.warn('首次交互预热失败（可忽略）:', error)
  }
}

/** Quits with a message, since nothing works without the Host API. Most often another program uses its port. */
function exitWithoutHostApi(error: Error): void {
  writeMainCrashLogSync(`hostApiServer error: ${error.stack ?? error.message}`)
  logger.error('Host API server error:', error)
  showErrorBox('portTaken', error.message)
  app.exit(1)
}
