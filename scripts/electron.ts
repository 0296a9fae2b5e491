import { spawn, spawnSync, type ChildProcess } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Output } from './application-output'
import { KIT_CAMERA, QUIT_WITH_START, STAND_IN_NAMES, TRIAL_PROFILE, WINDOW_NOTE } from './build'
import { run } from './programs'

const PACKAGE = resolve('node_modules/electron')
/** How long a download may stand still. */
export const PATIENCE_MS = 10_000

/** Looks for Electron's program file without importing the package `electron`, which would start a download. */
export function findElectron(): string | undefined {
  if (!existsSync(`${PACKAGE}/path.txt`)) return undefined
  const program = resolve(PACKAGE, 'dist', readFileSync(`${PACKAGE}/path.txt`, 'utf8').trim())
  return existsSync(program) ? program : undefined
}

/**
 * Downloads Electron's program file. The package's own installer would wait for ever without a word, so it only gets to
 * unpack what is in the cache already.
 */
export async function fetchElectron(): Promise<string> {
  const { downloadArtifact } = await import('@electron/get')
  const readJson = (name: string) => JSON.parse(readFileSync(`${PACKAGE}/${name}.json`, 'utf8')) as unknown
  const silence = new AbortController()
  const patience = setTimeout(
    () => silence.abort(new Error(`nothing has arrived for ${PATIENCE_MS / 1000} s`)),
    PATIENCE_MS,
  )
  console.log('Fetching Electron …')
  let shown = 0.1
  try {
    // The same as in the installer, so that it finds the file.
    await downloadArtifact({
      version: (readJson('package') as { version: string }).version,
      artifactName: 'electron',
      arch: (process.env['ELECTRON_INSTALL_ARCH'] ??= process.arch),
      cacheRoot: process.env['electron_config_cache'],
      checksums: process.env['electron_use_remote_checksums']
        ? undefined
        : (readJson('checksums') as Record<string, string>),
      downloadOptions: {
        quiet: true,
        signal: silence.signal,
        async getProgressCallback({ percent }: { percent: number }) {
          patience.refresh()
          if (percent < shown) return
          console.log(`${Math.round(percent * 100)} %`)
          shown = percent + 0.1
        },
      },
    })
  } finally {
    clearTimeout(patience)
  }
  await run('install-electron', [])
  const program = findElectron()
  if (!program) throw new Error('its package is damaged')
  return program
}

interface ElectronRun {
  isTrial: boolean
  output: Output
  /** The file that tells that a window was shown. */
  note: string
  /** The application's arguments. */
  args: string[]
}

/** Starts the application. It quits when its pipe to this process closes. */
export function launchInElectron(
  program: string,
  { isTrial, output, note, args }: ElectronRun,
): ChildProcess {
  const switches = chromiumSwitches()
  const modules = [STAND_IN_NAMES, WINDOW_NOTE, QUIT_WITH_START]
  if (process.env['TERNWICK_USBXU_LIBRARY']) modules.push(KIT_CAMERA)
  if (isTrial && process.platform !== 'linux') modules.push(TRIAL_PROFILE)
  // macOS looks for a keychain in the trial's home folder, finds none and asks whether to reset the user's own.
  if (isTrial && process.platform === 'darwin') switches.push('--use-mock-keychain')
  const loaded = modules.flatMap(path => ['--require', path])
  return spawn(program, [...switches, ...loaded, '.', ...args], {
    stdio: ['ignore', output, output, 'pipe'],
    env: { ...process.env, KELVANE_WINDOW_NOTE: note, KELVANE_START_PIPE: '3' },
    // A closed terminal would end the pages before their last words, and Electron itself with its second signal.
    detached: process.platform !== 'win32',
  })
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
 * Electron refuses to start where its sandbox doesn't work: for root, and where users may not create namespaces. Some
 * systems allow them to `unshare` alone, so a program that it starts has to succeed as well.
 */
const canSandbox = () =>
  process.getuid?.() !== 0 && spawnSync('unshare', ['-Ur', 'unshare', '-n', 'true']).status === 0
