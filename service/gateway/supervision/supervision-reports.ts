/*
 * Turns restarts, refused restarts and reconnects into log lines and analytics figures. Nothing is
 * carried out here: the functions return reports, which can stand among the effects of a turn.
 * They take the totals as they are given, so the history or totals passed in must already count
 * the event that is reported.
 */
import { errorText } from '#contract/error-text'
import type { RestartDecision, RestartHistory } from './restart-governor'

/** A line for the log or a figure for the analytics service, about restarts and reconnects. */
export type Report =
  | { do: 'log'; level: 'debug' | 'info' | 'warn' | 'error'; message: string; details: unknown[] }
  | { do: 'measure'; metric: string; properties: Record<string, unknown> }

export function reportRefusedRestart(
  { reason, retryAfterMs }: RestartDecision & { allow: false },
  history: RestartHistory,
): Report[] {
  const message = `[gateway-restart-governor] restart suppressed reason=${reason} retryAfterMs=${retryAfterMs} ${countsOf(history)}`
  const properties = {
    reason,
    retry_after_ms: retryAfterMs,
    gateway_restart_suppressed_total: history.suppressedTotal,
    gateway_restart_executed_total: history.executedTotal,
    gateway_restart_circuit_open_until: history.circuitOpenUntil,
  }
  return [
    { do: 'log', level: 'warn', message, details: [] },
    { do: 'measure', metric: 'gateway.restart.suppressed', properties },
  ]
}

/**
 * An undefined pid becomes "n/a". Because the defaults stand before a required parameter, a caller
 * without a pid has to pass undefined explicitly.
 */
export function reportRestart(pidBefore = 'n/a', pidAfter = 'n/a', history: RestartHistory): Report[] {
  const message = `[gateway-refresh] mode=restart result=applied pidBefore=${pidBefore} pidAfter=${pidAfter} ${countsOf(history)}`
  const properties = {
    gateway_restart_executed_total: history.executedTotal,
    gateway_restart_suppressed_total: history.suppressedTotal,
    gateway_restart_circuit_open_until: history.circuitOpenUntil,
  }
  return [
    { do: 'measure', metric: 'gateway.restart.executed', properties },
    { do: 'log', level: 'info', message, details: [] },
  ]
}

/** Attempts and successes since the application's start. */
export interface ReconnectTotals {
  attempts: number
  successes: number
}

/**
 * An attempt without a failure counts as a success, so a failed one must bring a value other than
 * undefined.
 */
export function reportReconnect(
  attempt: { attemptNo: number; maxAttempts: number; delayMs: number },
  { attempts, successes }: ReconnectTotals,
  failure?: unknown,
): Report {
  // An empty text leaves the error field out below, since spreading an empty string adds nothing.
  const error = failure === undefined ? '' : errorText(failure)
  // The rate is rounded to four places, so 1 success in 3 attempts gives 0.3333. With no attempts
  // it is 0, where the division would give NaN.
  const properties = {
    outcome: failure === undefined ? 'success' : 'failure',
    ...attempt,
    gateway_reconnect_success_count: successes,
    gateway_reconnect_attempt_count: attempts,
    gateway_reconnect_success_rate: attempts > 0 ? Number((successes / attempts).toFixed(4)) : 0,
    ...(error && { error }),
  }
  return { do: 'measure', metric: 'gateway.reconnect', properties }
}

const countsOf = ({ suppressedTotal, executedTotal, circuitOpenUntil }: RestartHistory) =>
  `suppressed=${suppressedTotal} executed=${executedTotal} circuitOpenUntil=${circuitOpenUntil}`
