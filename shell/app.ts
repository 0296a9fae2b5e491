import type { App } from 'electron'
import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { mkdirSync, readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { getAppMetrics } from './app-metrics'
import { takeSingleInstanceLock } from './single-instance'

/** Longer than a browser that has started takes to close. */
const BROWSER_PATIENCE_MS = 5000

/** What the browser and the windows do; they register themselves, so that this file knows none of them. */
export const lifetime = {
  /** The application is ready after this. */
  prepare: async (): Promise<void> => undefined,
  /** Returns false when a window refuses to close. */
  closeWindows: () => true,
  destroyWindows: (): void => undefined,
  closeBrowser: async (): Promise<void> => undefined,
}

const events = new EventEmitter()
const appPath = process.cwd()
const manifest = JSON.parse(readFileSync(join(appPath, 'package.json'), 'utf8')) as {
  name: string
  version: string
}

let name = manifest.name
let ready = false
let quitting = false
let relaunching = false
const switches: string[] = []

export const isQuitting = (): boolean => quitting
export const commandLineSwitches = (): readonly string[] => switches

function appData(): string {
  const home = homedir()
  if (process.platform === 'win32') return process.env['APPDATA'] || join(home, 'AppData', 'Roaming')
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support')
  return process.env['XDG_CONFIG_HOME'] || join(home, '.config')
}

const folders: Record<string, () => string> = {
  home: homedir,
  appData,
  userData: () => join(appData(), name),
  sessionData: () => join(appData(), name),
  temp: tmpdir,
  exe: () => process.execPath,
  module: () => process.execPath,
  desktop: () => join(homedir(), 'Desktop'),
  documents: () => join(homedir(), 'Documents'),
  downloads: () => join(homedir(), 'Downloads'),
  music: () => join(homedir(), 'Music'),
  pictures: () => join(homedir(), 'Pictures'),
  videos: () => join(homedir(), 'Videos'),
  logs: () => join(appData(), name, 'logs'),
}

/** As in Electron, the process ends right after its windows: it waits for nothing that their pages still send. */
function quit(): void {
  if (quitting) return
  quitting = true
  let prevented = false
  const event = { preventDefault: () => (prevented = true) }
  events.emit('before-quit', event)
  if (!prevented && lifetime.closeWindows()) events.emit('will-quit', event)
  else prevented = true
  if (prevented) quitting = false
  else void end(Number(process.exitCode ?? 0))
}

async function end(code: number): Promise<void> {
  // A browser that hangs while it starts is killed as this process exits.
  const patience = new Promise(resolve => setTimeout(resolve, BROWSER_PATIENCE_MS))
  await Promise.race([lifetime.closeBrowser(), patience])
  events.emit('quit', {}, code)
  if (relaunching) {
    spawn(process.execPath, [...process.execArgv, ...process.argv.slice(1)], {
      detached: true,
      stdio: 'inherit',
    }).unref()
  }
  process.exit(code)
}

type Used =
  | 'commandLine'
  | 'disableHardwareAcceleration'
  | 'emit'
  | 'exit'
  | 'getAppMetrics'
  | 'getAppPath'
  | 'getLocale'
  | 'getName'
  | 'getPath'
  | 'getPreferredSystemLanguages'
  | 'getVersion'
  | 'isPackaged'
  | 'isReady'
  | 'name'
  | 'on'
  | 'once'
  | 'quit'
  | 'relaunch'
  | 'requestSingleInstanceLock'
  | 'setAppUserModelId'
  | 'setLoginItemSettings'
  | 'setName'
  | 'whenReady'

/** LANGUAGE and LANG are what a Linux desktop tells its programs. Asking `Intl` takes 20 ms of the start. */
function locale(): string {
  const told = (process.env['LANGUAGE'] ?? process.env['LANG'] ?? '').split(/[:.@]/)[0]
  if (told && !/^(C|POSIX)$/.test(told)) return told.replace('_', '-')
  return Intl.DateTimeFormat().resolvedOptions().locale
}

export const app = Object.assign(events, {
  isPackaged: false,
  commandLine: {
    appendSwitch: (key: string, value?: string) =>
      void switches.push(value === undefined ? `--${key}` : `--${key}=${value}`),
    getSwitchValue: (key: string) =>
      switches.findLast(given => given.startsWith(`--${key}=`))?.slice(key.length + 3) ?? '',
  },
  disableHardwareAcceleration: () => void switches.push('--disable-gpu'),
  exit(code = Number(process.exitCode ?? 0)) {
    quitting = true
    lifetime.destroyWindows()
    void end(code)
  },
  getAppMetrics,
  getAppPath: () => appPath,
  getLocale: locale,
  getName: () => name,
  getPath(folder: string) {
    const path = folders[folder]?.()
    if (path === undefined) throw new Error(`Failed to get '${folder}' path`)
    return path
  },
  getPreferredSystemLanguages: () => [locale()],
  getVersion: () => manifest.version,
  isReady: () => ready,
  quit,
  relaunch: () => void (relaunching = true),
  requestSingleInstanceLock() {
    const folder = folders['userData']?.() ?? ''
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    return takeSingleInstanceLock(folder, argv => events.emit('second-instance', {}, argv, appPath))
  },
  setAppUserModelId: () => undefined,
  setLoginItemSettings: () => undefined,
  setName: (given: string) => void (name = given),
  whenReady: () => (ready ? Promise.resolve() : new Promise(resolve => events.once('ready', resolve))),
}) as unknown as Pick<App, Used>

Object.defineProperty(app, 'name', { get: () => name, set: app.setName })

// As in Electron, the application's entry has run to its end before it is ready.
setImmediate(async () => {
  await lifetime.prepare()
  ready = true
  events.emit('ready', {}, {})
})
