/*
 * Finds the Python that uv manages and installs it when it is missing. Callers that need an
 * interpreter ask uv for its path first, install if there is none, and then ask again.
 * Installations go through one shared run, so that callers who come at the same time wait for the
 * same download. With a mirror configured and chosen, a failed first attempt is followed by a
 * second one without it.
 */
import { errorText } from '#contract/error-text'
import { logger } from '../../core/logger'
import { sharedRun } from '../../core/one-at-a-time'
import { quitSignal } from '../../core/quitting'
import { runCommand, type CommandResult, type CommandRunner } from '../../core/run-command'
import { getUvMirrorEnv } from './package-mirrors'
import { bundledUvPath, findUv, resolveUvCommand } from './uv'

/** The Python that the agent runtime's tools run in. */
const VERSION = '3.12'
const FIND_LIMIT_MS = 30_000
/** The gateway's start waits for the installation, and must not wait for a dead download. */
const INSTALL_LIMIT_MS = 10 * 60_000

/**
 * A uv that can't be started, runs out of time or finds nothing gives false here, not an error.
 */
export async function isPythonReady(run = runCommand): Promise<boolean> {
  return (await findPython(run))?.code === 0
}

/** The path of the Python interpreter, or null when uv finds none. */
async function findManagedPythonPath(run = runCommand): Promise<string | null> {
  const found = await findPython(run)
  // Blank output counts as no Python even with code 0, because the empty string falls through to
  // null.
  return (found?.code === 0 && found.stdout.trim()) || null
}

/** As `findManagedPythonPath`, but installs Python first when it is missing. */
export async function resolveManagedPythonPath(run = runCommand): Promise<string | null> {
  const found = await findManagedPythonPath(run)
  if (found) return found
  await setupManagedPython(run)
  // The installation doesn't return a path, so uv is asked again; the answer can still be null.
  const installed = await findManagedPythonPath(run)
  if (installed) logger.info(`Managed Python ${VERSION} installed at: ${installed}`)
  return installed
}

/** Has uv install Python. */
export const setupManagedPython = sharedRun(install)

/** Raises when there is no uv to install with. */
export function requireUv(): void {
  if (!findUv())
    throw new Error(`uv not found in system PATH and bundled binary missing at ${bundledUvPath()}`)
  logger.info('uv is available and ready to use')
}

function findPython(run: CommandRunner): Promise<CommandResult | undefined> {
  const options = { timeoutMs: FIND_LIMIT_MS, signal: quitSignal }
  // A rejected run becomes undefined, which callers treat like a Python that wasn't found.
  return run(resolveUvCommand(), ['python', 'find', VERSION], options).catch(() => undefined)
}

async function install(run = runCommand): Promise<void> {
  // Without a uv the bare name is tried all the same, so the failure is raised by the run itself
  // and gets the label and details added there.
  const { bin, source } = findUv() ?? { bin: 'uv', source: 'path' }
  const mirrors = await getUvMirrorEnv()
  const hasMirror = Object.keys(mirrors).length > 0
  logger.info(
    `Setting up managed Python ${VERSION} (uv=${bin}, source=${source}, arch=${process.arch}, mirror=${hasMirror})`,
  )
  // Two attempts have to fit into the one limit: with a mirror each gets 5 minutes, without one
  // the single attempt gets all 10.
  const limitMs = hasMirror ? INSTALL_LIMIT_MS / 2 : INSTALL_LIMIT_MS
  try {
    await runPythonInstall(run, bin, hasMirror ? 'mirror' : 'default', limitMs, mirrors)
  } catch (error) {
    logger.warn('Python install attempt 1 failed:', error)
    // Without a mirror a second attempt would only repeat the first.
    if (!hasMirror) throw error
    logger.info('Retrying Python install without mirror...')
    // No mirror variables are passed this time, so uv gets the process's environment as it is.
    await runPythonInstall(run, bin, 'no-mirror', limitMs).catch((second: unknown) => {
      logger.error('Python install attempt 2 (no mirror) also failed:', second)
      throw second
    })
  }
}

async function runPythonInstall(
  run: CommandRunner,
  uv: string,
  label: string,
  timeoutMs: number,
  mirrors?: Record<string, string>,
): Promise<void> {
  const place = `  uv binary: ${uv}\n  platform: ${process.platform}/${process.arch}`
  const options = { timeoutMs, signal: quitSignal, env: { ...process.env, ...mirrors } }
  // Reached when the run itself rejects; an exit code other than 0 is dealt with below.
  const result = await run(uv, ['python', 'install', VERSION], options).catch((cause: unknown) => {
    const message = `Python installation spawn error [${label}]: ${errorText(cause)}\n${place}`
    throw new Error(message, { cause })
  })
  const { code, timedOut } = result
  const [stdout, stderr] = [result.stdout.trim(), result.stderr.trim()]
  if (stdout) logger.debug(`[python-setup:${label}] stdout: ${stdout}`)
  if (stderr) logger.info(`[python-setup:${label}] stderr: ${stderr}`)
  if (code === 0) return
  // The timeout is looked at first, since the code may be null then and would explain nothing.
  const end = timedOut ? `gave up after ${timeoutMs}ms` : `failed with code ${code}`
  throw new Error(
    `Python installation ${end} [${label}]\n${place}\n  output: ${stderr || stdout || '(no output captured)'}`,
  )
}
