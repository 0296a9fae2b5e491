import { spawn, spawnSync, type ChildProcess } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Output } from './application-output'
import { STAND_IN_NAMES, TRIAL_PROFILE } from './build'

/** How long a download may stand still. */
export const PATIENCE_MS = 10_000

/** Looks for Electron's program file without importing the package `electron`, which would start a download. */
export function findElectron(): string | undefined {
  const folder = resolve('node_modules/electron')
  if (!existsSync(`${folder}/path.txt`)) return undefined
  const program = resolve(folder, 'dist', readFileSync(`${folder}/path.txt`, 'utf8').trim())
  return existsSync(program) ? program : undefined
}

export function launchInElectron(program: string, isTrial: boolean, output: Output): ChildProcess {
  const switches = chromiumSwitches()
  const modules = [STAND_IN_NAMES]
  if (isTrial && process.platform !== 'linux') modules.push(TRIAL_PROFILE)
  // macOS looks for a keychain in the trial's home folder, finds none and asks whether to reset the user's own.
  if (isTrial && process.platform === 'darwin') switches.push('--use-mock-keychain')
  const args = [...switches, ...modules.flatMap(path => ['--require', path]), '.']
  const application = spawn(program, args, { stdio: ['ignore', output, output] })
  // On other systems Ctrl+C also reaches the application, which then quits by itself.
  if (process.platform === 'win32') process.on('SIGINT', () => application.kill())
  return application
}

function chromiumSwitches(): string[] {
  // For the pages. The service process finds the stand-ins through `STAND_IN_NAMES`.
  const switches = ['--host-resolver-rules=MAP *.kelvane.test 127.0.0.1']
  if (process.platform !== 'linux') return switches
  // The floating window has to choose its place and stay above the others, which Wayland allows to no window.
  if (process.env['DISPLAY']) switches.push('--ozone-platform=x11')
  if (!canSandbox()) switches.push('--no-sandbox')
  return switches
}

/**
 * Electron and Chromium refuse to start where their sandbox doesn't work: on Linux for root, and where users may not
 * create namespaces.
 */
export const canSandbox = () =>
  process.platform !== 'linux' ||
  (process.getuid?.() !== 0 && spawnSync('unshare', ['-Ur', 'true']).status === 0)
