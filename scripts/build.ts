import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { delimiter, join, resolve } from 'node:path'
import { settings } from '../contract/build-settings-table'
import { PROVIDER_ADDRESSES } from '../standins/providers/addresses'
import { run } from './programs'

const SOURCES = [
  'contract',
  'kit',
  'service',
  'bridge',
  'ui',
  'shell',
  'scripts',
  'standins/kit',
  'standins/packages.ts',
  'standins/programs',
  'standins/runtime',
  'electron.vite.config.ts',
  'package-lock.json',
]
const STANDINS = resolve('dist-electron/standins')
/** The program that stands in for the meeting kit's native library. */
export const KIT_STANDIN = join(STANDINS, 'loaded', 'kit.cjs')
/** A process that loads this file can reach the stand-ins by their host names, such as cloud.kelvane.test. */
export const STAND_IN_NAMES = join(STANDINS, 'loaded', 'names.cjs')
/** Electron loads this file to keep a trial's profile apart from the installed application's. */
export const TRIAL_PROFILE = join(STANDINS, 'loaded', 'profile.cjs')
/** Electron loads this file to note in KELVANE_WINDOW_NOTE that it has shown a window. */
export const WINDOW_NOTE = join(STANDINS, 'loaded', 'window.cjs')
/** Electron loads this file to quit when `npm start` closes its pipe, or dies. */
export const QUIT_WITH_START = join(STANDINS, 'loaded', 'quit.cjs')
/** Electron loads this file to show its pages the kit's stand-in as a camera. */
export const KIT_CAMERA = join(STANDINS, 'loaded', 'camera.cjs')
/** Environment variables with which the application finds the stand-ins of the agent runtime and of other programs. */
export const runtimeStandIns = {
  TERNWICK_REPO_ROOT: STANDINS,
  PATH: [join(STANDINS, 'programs'), process.env['PATH']].join(delimiter),
}
/** Instead of `TERNWICK_REPO_ROOT` above: a runtime with the habits of earlier versions, and nothing beside it. */
export const EARLIER_RUNTIME = join(STANDINS, 'earlier')
const STAMP = 'dist-electron/built-from'

/** Builds the application and our own desktop shell. */
export default async function build(): Promise<void> {
  const started = performance.now()
  const warnings = await Promise.all([
    run('electron-vite', ['build', '--logLevel', 'warn']),
    run('vite', ['build', '--config', 'shell/vite.config.ts', '--logLevel', 'warn']),
    run('vite', ['build', '--config', 'shell/page/vite.config.ts', '--logLevel', 'warn']),
    import('../standins/packages').then(({ buildStandIns }) => buildStandIns(STANDINS)),
  ])
  process.stdout.write(warnings.join(''))
  writeFileSync(STAMP, fingerprint())
  console.log(`Built in ${((performance.now() - started) / 1000).toFixed(1)} s.`)
}

export async function buildWhenStale(): Promise<void> {
  if (!existsSync(STAMP) || readFileSync(STAMP, 'utf8') !== fingerprint()) await build()
}

/** Builds the application for the tests, with the agent runtime's pages, which not every build has. */
export async function buildForTests(): Promise<void> {
  setUnset({ KELVANE_WORKBENCH: 'true', ...PROVIDER_ADDRESSES })
  await buildWhenStale()
}

/** Sets the environment variables that the user hasn't set. */
export function setUnset(chosen: Readonly<Record<string, string>>): void {
  for (const [name, value] of Object.entries(chosen)) process.env[name] ??= value
}

/** A text that changes with every source file and every build setting. */
function fingerprint(): string {
  const hash = createHash('sha256')
  for (const name of Object.keys(settings)) hash.update(`${name}=${process.env[name] ?? ''}\n`)
  const add = (path: string) => {
    const found = statSync(path)
    if (found.isDirectory()) for (const entry of readdirSync(path).sort()) add(join(path, entry))
    else hash.update(`${path} ${found.size} ${found.mtimeMs}\n`)
  }
  for (const source of SOURCES) if (existsSync(source)) add(source)
  return hash.digest('hex')
}
