import { existsSync } from 'node:fs'
import { logger } from '../../core/logger'
import { quitSignal } from '../../core/quitting'
import { MAX_OUTPUT_BYTES, runCommand, type CommandResult } from '../../core/run-command'
import { getOpenClawDir, getOpenClawEntryPath } from '../../runtime-files/folders'
import { getBundledBinPath, withBundledPrograms } from '../program-path'
import { getUvMirrorEnv } from '../python/package-mirrors'
import { AS_NODE, getNodeExecForCli } from './own-node'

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
  const entry = getOpenClawEntryPath(folder)
  if (!existsSync(entry)) throw new Error(`OpenClaw entry script not found at ${entry}`)
  const env = {
    ...withBundledPrograms(),
    ...(await getUvMirrorEnv()),
    OPENCLAW_NO_RESPAWN: '1',
    [AS_NODE]: '1',
  }
  const hasPrograms = existsSync(getBundledBinPath()) ? 'yes' : 'no'
  logger.info(
    `Running OpenClaw doctor (entry="${entry}", args="${['doctor', ...args].join(' ')}", cwd="${folder}", bundledBin=${hasPrograms})`,
  )
  const result = await runCommand(getNodeExecForCli(), [entry, 'doctor', ...args], {
    timeoutMs,
    // A doctor that hangs doesn't outlive the application.
    signal: AbortSignal.any([quitSignal, ...(signal ? [signal] : [])]),
    env,
    cwd: folder,
    onCut: output =>
      logger.warn(
        `OpenClaw doctor ${output} exceeded ${MAX_OUTPUT_BYTES} bytes; truncating additional output`,
      ),
  })
  if (result.timedOut) logger.error(`OpenClaw doctor timed out after ${timeoutMs}ms`)
  else logger.info(`OpenClaw doctor exited with code ${result.code}`)
  return result
}
