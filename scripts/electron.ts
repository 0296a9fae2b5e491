import { spawn, spawnSync, type ChildProcess } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { STAND_IN_NAMES } from './build'

/** Importing the `electron` package would start a download; its program file says whether it is there. */
export function findElectron(): string | undefined {
  const folder = resolve('node_modules/electron')
  if (!existsSync(`${folder}/path.txt`)) return undefined
  const program = resolve(folder, 'dist', readFileSync(`${folder}/path.txt`, 'utf8').trim())
  return existsSync(program) ? program : undefined
}

export function launchInElectron(program: string): ChildProcess {
  const args = [...chromiumSwitches(), '--require', STAND_IN_NAMES, '.']
  const application = spawn(program, args, { stdio: ['ignore', 'inherit', 'inherit'] })
  // Elsewhere Ctrl+C reaches the application by itself, which quits in order.
  if (process.platform === 'win32') process.on('SIGINT', () => application.kill())
  return application
}

function chromiumSwitches(): string[] {
  // The pages look names up by themselves, unlike the service process.
  const switches = ['--host-resolver-rules=MAP *.kelvane.test 127.0.0.1']
  if (process.platform !== 'linux') return switches
  // Wayland lets no window say where it stands nor stay above the others, which the floating window has to.
  if (process.env['DISPLAY']) switches.push('--ozone-platform=x11')
  if (!canSandbox()) switches.push('--no-sandbox')
  return switches
}

/** Where its sandbox can't work, Electron refuses to start: for root, and where users may make no namespaces. */
const canSandbox = () => process.getuid?.() !== 0 && spawnSync('unshare', ['-Ur', 'true']).status === 0
