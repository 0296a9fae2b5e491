import { app, shell } from 'electron'
import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { access, chmod, constants, copyFile, mkdir, readdir, rename } from 'node:fs/promises'
import { join } from 'node:path'
import { logger } from '../../core/logger'
import { runCommand } from '../../core/run-command'
import { runningAppImage } from '../app-image'
import {
  bundlePlace,
  planBundle,
  planInstallation,
  startBundle,
  type Command,
  type Installed,
  type InstallPlan,
} from './install-plan'
import { installAfterExit } from './windows-installer'

/** The system may ask for a password, which the user has to find first. */
const TOOL_TIMEOUT_MS = 30 * 60_000

interface Computer extends Installed {
  temporaryFolder: string
  /** The folder of programs on macOS, for an application that runs from a disk image. */
  applications: string
  openFile: (path: string) => Promise<string>
  /** The id of this process, which `quit` ends. */
  pid: number
  quit: () => void
}

const thisComputer = (): Computer => ({
  platform: process.platform,
  executable: process.execPath,
  appImage: runningAppImage(),
  temporaryFolder: app.getPath('temp'),
  applications: '/Applications',
  openFile: path => shell.openPath(path),
  pid: process.pid,
  quit: () => app.quit(),
})

/**
 * Installs a package, ends the application and starts its new version. When something fails, it raises,
 * the application goes on, and what was installed before is what it was.
 */
export async function installPackage(file: string, computer: Computer = thisComputer()): Promise<void> {
  const folder = join(computer.temporaryFolder, `ternwick-update-${randomUUID()}`)
  const plan = planInstallation(file, folder, computer)
  logger.info('[Updater] Installing:', file, plan)
  switch (plan.kind) {
    case 'bundle':
      return quitAndStart(startBundle(await installBundle(plan, computer)), computer)
    case 'tool':
      try {
        await run(plan.install)
      } catch (error) {
        if (!plan.mayNeedHelp) throw error
        logger.warn('[Updater] The system is asked to install the package:', error)
        return openFile(file, computer)
      }
      return quitAndStart(plan.restart, computer)
    case 'program':
      await replaceProgram(file, plan.path)
      return quitAndStart([plan.path], computer)
    case 'after-exit':
      if (await installAfterExit(plan.install, file, computer)) return computer.quit()
      return openFile(file, computer)
    case 'open':
      return openFile(file, computer)
  }
}

/** Raises unless the program says that it has succeeded. */
async function run([program, ...args]: Command): Promise<void> {
  const { code, stderr, timedOut } = await runCommand(program, args, { timeoutMs: TOOL_TIMEOUT_MS })
  if (code === 0) return
  throw new Error(`${program} ${timedOut ? 'took too long' : `ended with code ${code}`}: ${stderr.trim()}`)
}

async function tryToRun(command: Command): Promise<void> {
  await run(command).catch((error: unknown) => logger.warn('[Updater] Done without:', error))
}

/** Unpacks the bundle, puts it in the place of the installed one, and returns its path. */
async function installBundle(
  { folder, unpack, release }: Extract<InstallPlan, { kind: 'bundle' }>,
  { executable, applications }: Computer,
): Promise<string> {
  await mkdir(folder)
  try {
    await run(unpack)
    const bundle = (await readdir(folder)).find(name => name.endsWith('.app'))
    if (!bundle) throw new Error('No .app files found in the package')
    const installed = bundlePlace(executable, bundle, applications)
    await replaceBundle(join(folder, bundle), installed)
    return installed
  } finally {
    if (release) await tryToRun(release)
    await remove(folder)
  }
}

/** The new bundle is copied beside the installed one first, so that there is a whole one whatever happens. */
async function replaceBundle(bundle: string, installed: string): Promise<void> {
  const fresh = `${installed}.${randomUUID()}`
  const former = `${fresh}.old`
  const { copy, release, unlock } = planBundle(bundle, fresh, installed)
  try {
    await run(copy)
    for (const command of release) await tryToRun(command)
    if (existsSync(installed)) {
      await tryToRun(unlock)
      // The installed bundle is moved aside: it can be put back, and processes that run from it keep their files.
      await rename(installed, former)
    }
    await rename(fresh, installed)
  } catch (error) {
    if (existsSync(former)) await rename(former, installed)
    await remove(fresh)
    throw error
  }
  await remove(former)
}

/** A package from another path is copied beside the program first, so that there is always a whole program. */
async function replaceProgram(file: string, path: string): Promise<void> {
  if (file !== path) {
    const copy = `${path}.${randomUUID()}`
    try {
      await copyFile(file, copy)
      await chmod(copy, 0o755)
      await rename(copy, path)
    } catch (error) {
      await remove(copy)
      throw error
    }
  } else await chmod(path, 0o755)
  // Raises when the program can't be run: some systems run nothing from their temporary folder.
  await access(path, constants.X_OK)
}

/** Uses a tool of the system: our engine takes the archive in a bundle for a folder, and can't remove it. */
const remove = (path: string) => tryToRun(['rm', '-rf', path])

/** A shell script that waits for the end of the process with the given id, then runs the given program. */
const START_AFTER = 'while kill -0 "$0" 2>/dev/null; do sleep 0.1; done; exec "$@"'

/** Starts the new version only after this process has ended: earlier it would find us running and exit at once. */
async function quitAndStart(command: Command, { pid, quit }: Computer): Promise<void> {
  const waiting = spawn('/bin/sh', ['-c', START_AFTER, `${pid}`, ...command], {
    // An AppImage's mount can't be removed while it is the working folder of a process.
    cwd: '/',
    detached: true,
    stdio: 'ignore',
  })
  await once(waiting, 'spawn')
  waiting.unref()
  quit()
}

async function openFile(path: string, computer: Computer): Promise<void> {
  const complaint = await computer.openFile(path)
  if (complaint) throw new Error(complaint)
}
