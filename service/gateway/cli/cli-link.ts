import { existsSync, rmSync } from 'node:fs'
import { chmod, lstat, mkdir, readFile, readlink, rename, rm, stat, symlink } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { getTernWickConfigDir } from '../../core/folders'
import { logger } from '../../core/logger'
import { runningAppImage } from '../../desktop/app-image'
import { isTranslocated } from '../../desktop/update/install-plan'

/** A line of every launcher that has come with this application. */
const LAUNCHER_MARK = 'OPENCLAW_EMBEDDED_IN=Kelvane'
const LARGEST_LAUNCHER_BYTES = 4096

/**
 * An AppImage lies elsewhere at each start, as does an application that macOS copies. The user's link then leads here, and
 * a second link from here to the launcher.
 */
const getStation = () => join(getTernWickConfigDir(), 'cli', 'openclaw')
/** Earlier versions led the user's link straight to the launcher, which an AppImage has here. */
const PLACE_IN_APP_IMAGE = /\/\.mount_[^/]+\/resources\/cli\/openclaw$/

/**
 * Makes the link lead to the launcher, and returns whether the user should hear of it. A program or a link that isn't
 * ours stays.
 */
export async function linkCli(
  link: string,
  launcher: string,
  isElsewhereEachTime = runningAppImage() !== undefined || isTranslocated(launcher),
  application: Pick<NodeJS.EventEmitter, 'once'> = process,
): Promise<boolean> {
  const found = await lookAt(link)
  if (found === 'foreign') {
    logger.info(`The openclaw CLI at ${link} isn't this application's; leaving it as it is`)
    return false
  }
  if (!existsSync(launcher)) throw new Error('CLI wrapper not found in app resources.')
  await chmod(launcher, 0o755).catch(() => undefined) // fails for another user's file, which usually is executable
  if (isElsewhereEachTime) {
    await setLink(getStation(), launcher)
    application.once('exit', removeStation)
  }
  await setLink(link, isElsewhereEachTime ? getStation() : launcher)
  logger.info(`OpenClaw CLI symlink created: ${link} -> ${launcher}`)
  return found === 'nothing'
}

/** Replaces the link in one step, since a shell may look for the tool at this moment. */
async function setLink(link: string, target: string): Promise<void> {
  await mkdir(dirname(link), { recursive: true })
  const fresh = `${link}.${process.pid}`
  await rm(fresh, { force: true })
  await symlink(target, fresh)
  await rename(fresh, link)
}

/**
 * The launcher of an AppImage lies in the temporary folder, which all users of a Linux computer share. When the application
 * has ended, another user can put a program in its place.
 */
function removeStation(): void {
  try {
    rmSync(getStation(), { force: true })
  } catch (error) {
    // Raised during the exit, it would keep the process alive.
    logger.warn('The openclaw CLI still leads to where the application was:', error)
  }
}

async function lookAt(link: string): Promise<'nothing' | 'launcher' | 'foreign'> {
  const entry = await lstat(link).catch(() => undefined)
  if (!entry) return 'nothing'
  if (!entry.isSymbolicLink()) return 'foreign'
  // Such a link is ours whatever it leads to: after a crash, that can be another user's program.
  const place = await readlink(link)
  if (place === getStation() || PLACE_IN_APP_IMAGE.test(place)) return 'launcher'
  const target = await stat(link).catch(() => undefined)
  if (!target) return 'nothing'
  const isLauncher =
    target.size <= LARGEST_LAUNCHER_BYTES && (await readFile(link, 'utf8')).includes(LAUNCHER_MARK)
  return isLauncher ? 'launcher' : 'foreign'
}
