import { existsSync } from 'node:fs'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { app } from 'electron'
import { logger } from '../core/logger'
import { getSetting, getSettingsFailure } from '../core/settings'
import { readTextFile, statFile } from '../core/stat-file'
import { runningAppImage } from './app-image'

const LINUX_AUTOSTART_FILE = '.config/autostart/volmerin.desktop'

/** The computer and the program that is to start at login; tests pass their own. */
export interface LoginSurroundings {
  platform: NodeJS.Platform
  isPackaged: boolean
  home: string
  executable: string
  /** Everything on the command line after the executable. */
  launchArguments: string[]
  /** The file a running AppImage was started from; its executable lies in a mount that ends with it. */
  appImage: string | undefined
  loginItem: () => Partial<Pick<Electron.LoginItemSettings, 'openAtLogin' | 'status'>>
  setLoginItem: (settings: Electron.Settings) => void
}

/** Makes the system start the application at login as the setting says, after the user has changed the setting. */
export async function applyLaunchAtStartupSettingFromStore(): Promise<void> {
  await applyLaunchAtStartupSetting(Boolean(await getSetting('launchAtStartup')))
}

/** As `applyLaunchAtStartupSettingFromStore`, at each start of the application. */
export async function syncLaunchAtStartupSettingFromStore(surroundings = thisProcess()): Promise<void> {
  if (getSettingsFailure()) return // nobody knows what the user has chosen
  const enabled = Boolean(await getSetting('launchAtStartup'))
  if (!(await isSettled(enabled, surroundings))) await applyLaunchAtStartupSetting(enabled, surroundings)
}

/**
 * Whether the system needs no new entry. In its own settings the user can switch an entry off without removing it, and
 * a new one would be switched on.
 */
async function isSettled(
  enabled: boolean,
  { platform, home, loginItem }: LoginSurroundings,
): Promise<boolean> {
  if (platform === 'linux') {
    const entry = await readTextFile(join(home, LINUX_AUTOSTART_FILE)).catch(() => '')
    return enabled && /^(Hidden=true|X-GNOME-Autostart-enabled=false)$/m.test(entry)
  }
  const { openAtLogin = false, status } = loginItem()
  // macOS says so of an item that is switched off.
  return (openAtLogin || status === 'requires-approval') === enabled
}

/** Never rejects: the setting keeps what the user chose, and each start of the application tries again. */
export async function applyLaunchAtStartupSetting(
  enabled: boolean,
  surroundings: LoginSurroundings = thisProcess(),
): Promise<void> {
  const { platform, isPackaged } = surroundings
  try {
    if (platform === 'linux') await applyDesktopEntry(enabled, surroundings)
    else if (!isPackaged) logger.info('Launch-at-startup is left alone by a development run')
    else if (platform === 'win32' || platform === 'darwin') {
      surroundings.setLoginItem({ openAtLogin: enabled })
      logger.info(`Launch-at-startup ${enabled ? 'enabled' : 'disabled'} via login items`)
    } else logger.warn(`Launch-at-startup unsupported on platform: ${platform}`)
  } catch (error) {
    logger.error(`Failed to apply launch-at-startup=${enabled}:`, error)
  }
}

function thisProcess(): LoginSurroundings {
  return {
    platform: process.platform,
    isPackaged: app.isPackaged,
    home: app.getPath('home'),
    executable: process.execPath,
    launchArguments: [...process.execArgv, ...process.argv.slice(1)],
    appImage: runningAppImage(),
    loginItem: () => app.getLoginItemSettings(),
    setLoginItem: settings => app.setLoginItemSettings(settings),
  }
}

async function applyDesktopEntry(enabled: boolean, surroundings: LoginSurroundings): Promise<void> {
  const path = join(surroundings.home, LINUX_AUTOSTART_FILE)
  if (enabled) {
    await mkdir(dirname(path), { recursive: true })
    if (existsSync(path)) await statFile(path)
    // Not `writeWholeFile`, which would replace a link to a file that is missing for a while.
    await writeFile(path, desktopEntry(getLinuxExecCommand(surroundings)))
    logger.info(`Launch-at-startup enabled via desktop entry: ${path}`)
  } else {
    await rm(path, { force: true })
    logger.info(`Launch-at-startup disabled and desktop entry removed: ${path}`)
  }
}

const desktopEntry = (command: string) => `[Desktop Entry]
Type=Application
Version=1.0
Name=Kelvane
Comment=Kelvane - AI Assistant
Exec=${command}
Terminal=false
Categories=Utility;
X-GNOME-Autostart-enabled=true
`

function getLinuxExecCommand({
  isPackaged,
  appImage,
  executable,
  launchArguments,
}: LoginSurroundings): string {
  if (isPackaged) return quoteDesktopArg(appImage || executable)
  return [executable, ...launchArguments.filter(Boolean)].map(quoteDesktopArg).join(' ')
}

function quoteDesktopArg(argument: string): string {
  if (argument && !/[\s"'\\`$]/.test(argument)) return argument
  return `"${argument.replace(/["\\`$]/g, '\\$&')}"`
}
