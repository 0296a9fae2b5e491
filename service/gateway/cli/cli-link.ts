import { existsSync } from 'node:fs'
import { chmod, lstat, mkdir, readFile, readlink, rename, rm, stat, symlink } from 'node:fs/promises'
import { dirname } from 'node:path'
import { logger } from '../../core/logger'
import { runningAppImage } from '../../desktop/app-image'
import { isTranslocated } from '../../desktop/update/install-plan'

/** A line of every launcher that has come with this application. */
const LAUNCHER_MARK = 'OPENCLAW_EMBEDDED_IN=Kelvane'
const LARGEST_LAUNCHER_BYTES = 4096
/** The end of a launcher's path, wherever the application is installed. */
const LAUNCHER_PLACE = '/cli/openclaw'

/**
 * Makes the link lead to the launcher, and returns whether the user should hear of it. A program or a link that isn't
 * ours stays.
 */
export async function linkCli(
  link: string,
  launcher: string,
  isElsewhereEachTime = runningAppImage() !== undefined || isTranslocated(launcher),
): Promise<boolean> {
  const found = await lookAt(link, isElsewhereEachTime)
  if (found === 'foreign') {
    logger.info(`The openclaw CLI at ${link} isn't this application's; leaving it as it is`)
    return false
  }
  if (!existsSync(launcher)) throw new Error('CLI wrapper not found in app resources.')
  await chmod(launcher, 0o755).catch(() => undefined) // fails for another user's file, which usually is executable
  await mkdir(dirname(link), { recursive: true })
  // The link is replaced in one step, since a shell may look for the tool at this moment.
  const fresh = `${link}.${process.pid}`
  await rm(fresh, { force: true })
  await symlink(launcher, fresh)
  await rename(fresh, link)
  logger.info(`OpenClaw CLI symlink created: ${link} -> ${launcher}`)
  return found === 'nothing'
}

async function lookAt(
  link: string,
  isElsewhereEachTime: boolean,
): Promise<'nothing' | 'launcher' | 'foreign'> {
  const entry = await lstat(link).catch(() => undefined)
  if (!entry) return 'nothing'
  if (!entry.isSymbolicLink()) return 'foreign'
  const target = await stat(link).catch(() => undefined)
  // The link of an application that lies elsewhere at each start leads nowhere until then.
  if (!target)
    return isElsewhereEachTime && (await readlink(link)).endsWith(LAUNCHER_PLACE) ? 'launcher' : 'nothing'
  const isLauncher =
    target.size <= LARGEST_LAUNCHER_BYTES && (await readFile(link, 'utf8')).includes(LAUNCHER_MARK)
  return isLauncher ? 'launcher' : 'foreign'
}
