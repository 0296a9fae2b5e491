import { errorText } from '#contract/error-text'
import { logger } from '../../core/logger'
import { DOCTOR_FIX, runDoctor } from '../cli/doctor'

const DOCTOR_TIMEOUT_MS = 120_000

/** Has the runtime's own doctor mend the configuration that keeps the gateway from starting. */
export async function runOpenClawDoctorRepair(signal: AbortSignal): Promise<boolean> {
  try {
    const { code, stdout, stderr } = await runDoctor(DOCTOR_FIX, { timeoutMs: DOCTOR_TIMEOUT_MS, signal })
    for (const line of linesOf(stdout)) logger.debug(`[Gateway doctor stdout] ${line}`)
    for (const line of linesOf(stderr)) logger.warn(`[Gateway doctor stderr] ${line}`)
    return code === 0
  } catch (error) {
    if (!signal.aborted) logger.error(`Cannot run OpenClaw doctor repair: ${errorText(error)}`)
    return false
  }
}

const linesOf = (output: string) =>
  output
    .split(/\r?\n/)
    .map(line => line.trim())
    .filter(Boolean)
