import { rm } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import { logger } from '../../core/logger'
import { runCommand } from '../../core/run-command'

const LABEL = 'ai.openclaw.gateway'
const SETTLES_MS = 2000

/** Removes the service that the runtime may have installed on a Mac: it starts a gateway again and again. */
export async function unloadLaunchctlGatewayService(
  run = runCommand,
  platform = process.platform,
  home = homedir(),
  settlesMs = SETTLES_MS,
): Promise<void> {
  const uid = process.getuid?.()
  if (platform !== 'darwin' || uid === undefined) return
  const target = `gui/${uid}/${LABEL}`
  const launchctl = async (verb: string, timeoutMs: number) => {
    const { code, stderr } = await run('launchctl', [verb, target], { timeoutMs })
    if (code !== 0) throw new Error(stderr.trim() || `launchctl ${verb} ended with ${code}`)
  }
  try {
    await launchctl('print', 5000)
  } catch {
    return // not loaded
  }
  logger.info(`Unloading launchctl service ${target} to prevent auto-respawn`)
  try {
    await launchctl('bootout', 10_000)
    logger.info('Successfully unloaded launchctl gateway service')
  } catch (error) {
    logger.warn(`Failed to bootout launchctl service: ${errorText(error)}`)
  }
  await delay(settlesMs)
  const plist = join(home, 'Library', 'LaunchAgents', `${LABEL}.plist`)
  await rm(plist).then(
    () => logger.info(`Removed legacy launchd plist to prevent reload on next login: ${plist}`),
    () => undefined, // there is no such file
  )
}
