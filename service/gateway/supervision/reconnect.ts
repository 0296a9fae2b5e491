/*
 * Decides what follows when a gateway is lost: another attempt after a growing delay, or an error
 * once the limits are reached. It works on the state in the turn and starts nothing itself; it
 * notes when the reconnect is due and queues reports as effects.
 */
import { reasonText } from '#contract/reasons'
import { reportReconnect } from './supervision-reports'
import { log, setStatus, type Turn } from './turn'

const MAX_RECONNECT_ATTEMPTS = 10
const RECONNECT_BASE_DELAY_MS = 1000
const RECONNECT_MAX_DELAY_MS = 30_000
/** When a gateway is lost sooner than this after connecting, that counts as a short run. */
const SHORT_RUN_MS = 30_000

/** Called when the gateway has ended or lost its connection without being stopped. */
export function onLost(turn: Turn): void {
  const { s, now } = turn
  if (s.status.state === 'running') {
    // Lost 12 s after connecting adds one to the count, lost after 45 s sets it back to 0.
    s.shortRuns = now - (s.status.connectedAt ?? 0) < SHORT_RUN_MS ? s.shortRuns + 1 : 0
    setStatus(turn, { state: 'stopped' })
  }
  scheduleReconnect(turn)
}

export function scheduleReconnect(turn: Turn): void {
  const { s, now } = turn
  // An attempt that is already due stays as it is, so a second loss neither counts nor delays it.
  if (s.due.reconnect) return
  // Short runs have their own limit, so a gateway that connects but soon falls again is given up
  // too, at the eleventh in a row.
  if (s.reconnectAttempts >= MAX_RECONNECT_ATTEMPTS || s.shortRuns > MAX_RECONNECT_ATTEMPTS) {
    log(turn, 'error', `Gateway reconnect failed: max attempts reached (${MAX_RECONNECT_ATTEMPTS})`)
    return setStatus(turn, {
      state: 'error',
      error: reasonText('Failed to reconnect after maximum attempts'),
      reconnectAttempts: s.reconnectAttempts,
    })
  }
  const delay = reconnectDelay(s.reconnectAttempts)
  s.reconnectAttempts++
  s.due.reconnect = now + delay
  log(
    turn,
    'warn',
    `Scheduling Gateway reconnect attempt ${s.reconnectAttempts}/${MAX_RECONNECT_ATTEMPTS} in ${delay}ms`,
  )
  setStatus(turn, { state: 'reconnecting', reconnectAttempts: s.reconnectAttempts })
}

/**
 * Gives 1, 2, 4, 8 and 16 s for 0 to 4 earlier attempts, then stays at 30 s.
 */
const reconnectDelay = (attemptsBefore: number) =>
  Math.min(RECONNECT_BASE_DELAY_MS * 2 ** attemptsBefore, RECONNECT_MAX_DELAY_MS)

export function reportAttempt({ s, effects }: Turn, failure?: unknown): void {
  if (failure === undefined) s.reconnects = { ...s.reconnects, successes: s.reconnects.successes + 1 }
  const attemptNo = s.reconnectAttempts
  // The count was raised when the attempt was scheduled, so one less gives the delay it had:
  // attempt 3 waited 4000 ms.
  const attempt = { attemptNo, maxAttempts: MAX_RECONNECT_ATTEMPTS, delayMs: reconnectDelay(attemptNo - 1) }
  effects.push(reportReconnect(attempt, s.reconnects, failure))
}
