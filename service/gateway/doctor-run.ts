import type { DoctorRunResult } from '#contract/doctor'
import { errorText } from '#contract/error-text'
import { reasonText } from '#contract/reasons'
import { logger } from '../core/logger'
import { quitSignal } from '../core/quitting'
import { getOpenClawDir } from '../runtime-files/folders'
import { DOCTOR_FIX, runDoctor } from './cli/doctor'
import type { GatewayManager } from './manager'

const OPENCLAW_DOCTOR_TIMEOUT_MS = 60_000

type Gateway = Pick<GatewayManager, 'getStatus' | 'start' | 'stop'>

/**
 * Runs the doctor and returns its output for the user to read. Never raises: an error is part of the result. The doctor
 * repairs nothing beside a gateway that runs, so a repair stops the gateway and starts it again.
 */
export async function runOpenClawDoctor(
  mode: DoctorRunResult['mode'],
  gateway: Gateway,
  run = runDoctor,
): Promise<DoctorRunResult> {
  if (mode === 'diagnose' || gateway.getStatus().state === 'stopped') return examine(mode, run)
  await gateway.stop()
  const result = await examine(mode, run)
  // The gateway's status tells a failure.
  if (!quitSignal.aborted) gateway.start().catch(() => undefined)
  return result
}

async function examine(mode: DoctorRunResult['mode'], run: typeof runDoctor): Promise<DoctorRunResult> {
  const started = Date.now()
  const args = mode === 'fix' ? DOCTOR_FIX : []
  const describe = (
    result: Pick<DoctorRunResult, 'exitCode' | 'stdout' | 'stderr' | 'timedOut' | 'error'>,
  ) => ({
    mode,
    success: result.exitCode === 0,
    command: ['openclaw doctor', ...args].join(' '),
    cwd: getOpenClawDir(),
    durationMs: Date.now() - started,
    ...result,
  })
  try {
    const { code, stdout, stderr, timedOut } = await run(args, { timeoutMs: OPENCLAW_DOCTOR_TIMEOUT_MS })
    if (!timedOut) return describe({ exitCode: code, stdout, stderr })
    const seconds = OPENCLAW_DOCTOR_TIMEOUT_MS / 1000
    const error = reasonText('Timed out after {seconds}000ms', { seconds })
    return describe({ exitCode: null, stdout, stderr, timedOut, error })
  } catch (error) {
    if (!quitSignal.aborted) logger.error('Cannot run OpenClaw doctor:', error)
    return describe({ exitCode: null, stdout: '', stderr: '', error: errorText(error) })
  }
}
