import type {
  DesktopCapturer,
  DesktopCapturerSource,
  Display,
  NativeTheme,
  PowerMonitor,
  PowerSaveBlocker,
  Rectangle,
  Screen,
  Shell,
  Size,
  SystemPreferences,
} from 'electron'
import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { existsSync } from 'node:fs'
import { userInfo } from 'node:os'
import { dirname } from 'node:path'

/** Addresses and files that were to be opened in other programs, for tests. */
export const openedOutside: string[] = []

/** Without a desktop the windows are drawn nowhere, and no other program is started. */
export const hasDesktop =
  process.platform !== 'linux' || Boolean(process.env['DISPLAY'] ?? process.env['WAYLAND_DISPLAY'])
const OPENERS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'open',
  win32: 'explorer',
  linux: 'xdg-open',
}

function open(target: string): void {
  openedOutside.push(target)
  const program = OPENERS[process.platform]
  if (!hasDesktop || !program) return
  // The application may have a home folder of its own; the user's browser needs the user's home folder.
  const env = { ...process.env, HOME: userInfo().homedir }
  const child = spawn(program, [target], { stdio: 'ignore', detached: true, env })
  child.on('error', error => console.warn(`${program} could not open ${target}:`, error.message))
  child.unref()
}

export const shell: Pick<Shell, 'openExternal' | 'openPath' | 'showItemInFolder'> = {
  openExternal: async address => open(address),
  /** Like Electron's, it cuts a path at a NUL character, and the system takes "some-app:a.pdf" for an address. */
  async openPath(text) {
    const [path = ''] = text.split('\0')
    if (!existsSync(path) && !/^[a-z][a-z\d+.-]+:/i.test(path)) return 'Failed to open path'
    open(path)
    return ''
  },
  showItemInFolder: path => open(dirname(path)),
}

/** The part of the screen that no taskbar covers. Only Chromium knows it, and without a display there is none. */
let workArea: Rectangle = { x: 0, y: 0, width: 1920, height: 1040 }
export const setWorkArea = (area: Rectangle): void => void (workArea = area)

const display = () => ({ workArea, workAreaSize: workArea as Size }) as Display

export const screen: Pick<Screen, 'getPrimaryDisplay' | 'getDisplayNearestPoint'> = {
  getPrimaryDisplay: display,
  getDisplayNearestPoint: display,
}

export const nativeTheme: Pick<NativeTheme, 'shouldUseDarkColors'> = {
  shouldUseDarkColors: process.env['KELVANE_SHELL_THEME'] === 'dark',
}

export const powerMonitor = new EventEmitter() as unknown as Pick<PowerMonitor, 'on' | 'off' | 'emit'>

let lastBlocker = 0
const blockers = new Set<number>()

export const isDisplayKeptOn = (): boolean => blockers.size > 0

export const powerSaveBlocker: Pick<PowerSaveBlocker, 'start' | 'stop' | 'isStarted'> = {
  start() {
    blockers.add(++lastBlocker)
    return lastBlocker
  },
  stop: id => blockers.delete(id),
  isStarted: id => blockers.has(id),
}

export const desktopCapturer: Pick<DesktopCapturer, 'getSources'> = {
  getSources: async () => [{ id: 'screen:0:0', name: 'Entire screen' } as DesktopCapturerSource],
}

export const systemPreferences: Pick<SystemPreferences, 'canPromptTouchID' | 'promptTouchID'> = {
  canPromptTouchID: () => false,
  promptTouchID: async () => Promise.reject(new Error('This system has no fingerprint reader')),
}
