/** Decides what follows a failed start, by its error and by what the gateway has written before its end. */

/** The exit code of a gateway that can't start before the doctor has mended the user's files. */
const BROKEN_CONFIG_EXIT_CODE = 78

const FATAL_STARTUP_PATTERNS = [
  /\[openclaw\]\s+Failed to start CLI:/i,
  /\bERR_MODULE_NOT_FOUND\b/i,
  /\bCannot find module\b/i,
  /\bis not a constructor\b/i,
]

/** For runtimes that end with 1 whatever has happened. */
const INVALID_CONFIG_PATTERNS = [
  /\binvalid config\b/i,
  /\bconfig invalid\b/i,
  /\bunrecognized key\b/i,
  /\brun:\s*openclaw doctor --fix\b/i,
]

const TRANSIENT_START_ERROR_PATTERNS = [
  /WebSocket closed before handshake/i,
  /ECONNREFUSED/i,
  /Gateway process exited before becoming ready/i,
  /Timed out waiting for connect\.challenge/i,
  /Connect handshake timeout/i,
]

const matches = (patterns: RegExp[], text: string) => patterns.some(pattern => pattern.test(text))

interface FailedAttempt {
  error: unknown
  stderrLines: readonly string[]
  /** Undefined while the gateway's process lives; null when the code isn't known. */
  exitCode: number | null | undefined
  isRepaired: boolean
  attempt: number
  maxAttempts: number
}

export function getGatewayStartupRecoveryAction(failed: FailedAttempt): 'repair' | 'retry' | 'fail' {
  const error = String(failed.error)
  const texts = [...failed.stderrLines, error]
  const isBroken =
    failed.exitCode === BROKEN_CONFIG_EXIT_CODE || texts.some(text => matches(INVALID_CONFIG_PATTERNS, text))
  if (isBroken && !failed.isRepaired) return 'repair'
  const isTransient = matches(TRANSIENT_START_ERROR_PATTERNS, error)
  return isTransient && failed.attempt < failed.maxAttempts ? 'retry' : 'fail'
}

/** The latest line that tells that the gateway will never become ready. */
export function getFatalGatewayStartupSignal(stderrLines: readonly string[]): string | undefined {
  return stderrLines.findLast(line => matches(FATAL_STARTUP_PATTERNS, line))
}
