import { setTimeout as delay } from 'node:timers/promises'
import { reasonText } from '#contract/reasons'
import { logger } from '../../core/logger'
import { GatewayStartingError } from '../connection/gateway-socket'
import type { GatewayProcess } from './gateway-process'
import { getFatalGatewayStartupSignal, getGatewayStartupRecoveryAction } from './start-recovery'

const MAX_START_ATTEMPTS = 3
const RETRY_DELAY_MS = 1000
/** The last output of a process, which says why it has ended, may arrive a moment after its end. */
const LAST_WORDS_MS = 100
/** Eight minutes: the first launch of a version may unpack and migrate for long. A stop ends the wait. */
const READY_CHECKS = 2400
const READY_CHECK_DELAY_MS = 200

/** The steps of a start, as the manager carries them out. Each raises when it fails, or when `signal` ends it. */
export interface StartSteps {
  port: number
  /** Whether a gateway that we may use answers already. `ownedPid` is the process that we have launched. */
  findExisting: (ownedPid: number | undefined) => Promise<boolean>
  launch: () => Promise<GatewayProcess>
  isReady: () => Promise<boolean>
  connect: () => Promise<void>
  repairConfig: () => Promise<boolean>
  onRepaired: () => void
}

const sleep = (ms: number, signal: AbortSignal): Promise<void> => delay(ms, undefined, { signal })

/**
 * Connects to the gateway that runs, or launches one. Transient failures are tried again, a broken configuration is
 * repaired once. `gateway` is the process that an earlier start has launched, if it still runs.
 */
export async function runGatewayStartupSequence(
  steps: StartSteps,
  gateway: GatewayProcess | undefined,
  signal: AbortSignal,
  pause = sleep,
): Promise<void> {
  const maxAttempts = MAX_START_ATTEMPTS
  for (let attempt = 1, isRepaired = false; ; attempt++) {
    signal.throwIfAborted()
    if (gateway?.exit) gateway = undefined
    gateway?.stderr.recentLines.splice(0)
    try {
      logger.debug('Checking for existing Gateway...')
      const isFound = await steps.findExisting(gateway?.pid)
      signal.throwIfAborted()
      if (isFound) {
        logger.debug(`Found existing Gateway on port ${steps.port}`)
      } else if (gateway) {
        logger.info(
          'Owned Gateway process still alive (likely in-process restart); waiting for it to become ready',
        )
      } else {
        logger.debug('No existing Gateway found, starting new process...')
        gateway = await steps.launch()
        await gateway.started
      }
      return await connectWhenReady(gateway, steps, signal, pause)
    } catch (error) {
      signal.throwIfAborted()
      if (gateway?.exit) await pause(LAST_WORDS_MS, signal)
      const stderrLines = gateway?.stderr.recentLines ?? []
      const exitCode = gateway?.exit?.code
      const failed = { error, stderrLines, exitCode, isRepaired, attempt, maxAttempts }
      const action = getGatewayStartupRecoveryAction(failed)
      if (action === 'fail') throw error
      if (action === 'retry') {
        logger.warn(`Transient start error: ${String(error)}. Retrying... (${attempt}/${maxAttempts})`)
        await pause(RETRY_DELAY_MS, signal)
        continue
      }
      isRepaired = true
      logger.warn(
        'Detected invalid OpenClaw config during Gateway startup; running doctor repair before retry',
      )
      const succeeded = await steps.repairConfig()
      signal.throwIfAborted()
      if (!succeeded) {
        logger.error('OpenClaw doctor repair failed; not retrying Gateway startup')
        throw error
      }
      logger.info('OpenClaw doctor repair completed; retrying Gateway startup')
      steps.onRepaired()
    }
  }
}

/** A gateway may greet for a while before it lets anybody in. */
async function connectWhenReady(
  gateway: GatewayProcess | undefined,
  { port, isReady, connect }: StartSteps,
  signal: AbortSignal,
  pause: typeof sleep,
): Promise<void> {
  for (let check = 1; check <= READY_CHECKS; check++) {
    signal.throwIfAborted()
    if (!gateway || (await isReady())) {
      try {
        await connect()
        return logger.debug(`Gateway ready after ${check} attempt(s)`)
      } catch (error) {
        if (!(error instanceof GatewayStartingError)) throw error
      }
    } else {
      throwIfHopeless(gateway)
    }
    if (check % 10 === 0) logger.debug(`Still waiting for Gateway... (attempt ${check}/${READY_CHECKS})`)
    await pause(READY_CHECK_DELAY_MS, signal)
  }
  logger.error(`Gateway failed to become ready after ${READY_CHECKS} attempts on port ${port}`)
  throw new Error(
    reasonText('Gateway failed to start after {count} retries (port {port})', { count: READY_CHECKS, port }),
  )
}

/** Raises when the gateway will never be ready. */
function throwIfHopeless({ stderr, exit }: GatewayProcess): void {
  const fatal = getFatalGatewayStartupSignal(stderr.recentLines)
  if (fatal) {
    logger.error(`Gateway reported fatal startup error before ready: ${fatal}`)
    throw new Error(reasonText('Gateway startup failed: {reason}', { reason: fatal }))
  }
  if (exit) {
    const { code } = exit
    logger.error(`Gateway process exited before ready (code=${code})`)
    throw new Error(reasonText('Gateway process exited before becoming ready (code={code})', { code }))
  }
}
