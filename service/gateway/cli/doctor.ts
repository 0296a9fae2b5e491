import { existsSync } from 'node:fs'
import { logger } from '../../core/logger'
import { MAX_OUTPUT_BYTES, type CommandResult } from '../../core/run-command'
import { withConfigLock } from '../../runtime-files/config-mutex'
import { getOpenClawDir, getOpenClawEntryPath } from '../../runtime-files/folders'
import { getBundledBinPath, withBundledPrograms } from '../program-path'
import { getUvMirrorEnv } from '../python/package-mirrors'
import { runOpenClaw } from './run-openclaw'

export const DOCTOR_FIX = ['--fix', '--yes', '--non-interactive']

/**
 * Runs the agent runtime's doctor, which looks over its installation and configuration; with `DOCTOR_FIX` it repairs
 * what it can. `args` is what follows "openclaw doctor". Raises when the doctor can't be started.
 */
export async function runDoctor(
  args: string[],
  { timeoutMs, signal }: { timeoutMs: number; signal?: AbortSignal },
  folder = getOpenClawDir(),
): Promise<CommandResult> {
  const hasPrograms = existsSync(getBundledBinPath()) ? 'yes' : 'no'
  logger.info(
    `Running OpenClaw doctor (entry="${getOpenClawEntryPath(folder)}", args="${['doctor', ...args].join(' ')}", cwd="${folder}", bundledBin=${hasPrograms})`,
  )
  const options = {
    timeoutMs,
    env: { ...withBundledPrograms(), ...(await getUvMirrorEnv()) },
    onCut: (output: string) =>
      logger.warn(
        `OpenClaw doctor ${output} exceeded ${MAX_OUTPUT_BYTES} bytes; truncating additional output`,
      ),
    ...(signal && { signal }),
  }
  const run = () => runOpenClaw(['doctor', ...args], options, folder)
  // With "--fix" the doctor writes back the configuration that it has read, and would undo what is saved meanwhile.
  const result = await (args.includes('--fix') ? withConfigLock(run) : run())
  if (result.timedOut) logger.error(`OpenClaw doctor timed out after ${timeoutMs}ms`)
  else logger.info(`OpenClaw doctor exited with code ${result.code}`)
  return result
}
