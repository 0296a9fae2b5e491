/**
 * Keeps restarts from following one another too closely: the pause after a restart doubles with every further one in a
 * row, and after too many of them every restart is refused for a while.
 */

const MAX_RESTARTS_PER_WINDOW = 4
const WINDOW_MS = 10 * 60_000
const BASE_COOLDOWN_MS = 2500
const MAX_COOLDOWN_MS = 2 * 60_000
const CIRCUIT_OPEN_MS = 10 * 60_000
/** A gateway that has run this long isn't in trouble any more. */
const STABLE_RESET_MS = 2 * 60_000

export interface RestartHistory {
  /** When restarts were carried out, the latest last. */
  restarts: readonly number[]
  /** Restarts since the gateway last ran for `STABLE_RESET_MS`. */
  inARow: number
  /** Every restart is refused before this time. */
  circuitOpenUntil: number
  /** When the gateway last began to run. */
  runningSince: number
  suppressedTotal: number
  executedTotal: number
}

export type RestartDecision =
  | { allow: true }
  | {
      allow: false
      reason: 'circuit_open' | 'budget_exceeded' | 'cooldown_active'
      retryAfterMs: number
    }

export const noRestarts: RestartHistory = {
  restarts: [],
  inARow: 0,
  circuitOpenUntil: 0,
  runningSince: 0,
  suppressedTotal: 0,
  executedTotal: 0,
}

export function decideRestart(
  before: RestartHistory,
  now: number,
): { history: RestartHistory; decision: RestartDecision } {
  const history = forgetOld(before, now)
  const { restarts, inARow, circuitOpenUntil } = history
  const refuse = (
    reason: (RestartDecision & { allow: false })['reason'],
    retryAfterMs: number,
    changes: Partial<RestartHistory> = {},
  ) => ({
    history: { ...history, ...changes, suppressedTotal: history.suppressedTotal + 1 },
    decision: { allow: false, reason, retryAfterMs } as const,
  })

  if (now < circuitOpenUntil) return refuse('circuit_open', circuitOpenUntil - now)
  if (restarts.length >= MAX_RESTARTS_PER_WINDOW)
    return refuse('budget_exceeded', CIRCUIT_OPEN_MS, { circuitOpenUntil: now + CIRCUIT_OPEN_MS })
  const cooldown = Math.min(BASE_COOLDOWN_MS * 2 ** inARow, MAX_COOLDOWN_MS)
  const sinceLast = now - (restarts.at(-1) ?? -Infinity)
  if (sinceLast < cooldown) return refuse('cooldown_active', cooldown - sinceLast)
  return { history, decision: { allow: true } }
}

export function recordRestart(before: RestartHistory, now: number): RestartHistory {
  const history = forgetOld(before, now)
  return {
    ...history,
    restarts: [...history.restarts, now],
    inARow: history.inARow + 1,
    executedTotal: history.executedTotal + 1,
  }
}

function forgetOld(history: RestartHistory, now: number): RestartHistory {
  const { restarts, runningSince } = history
  return {
    ...history,
    restarts: restarts.filter(time => time >= now - WINDOW_MS),
    inARow: runningSince > 0 && now - runningSince >= STABLE_RESET_MS ? 0 : history.inARow,
  }
}
