import { decideRestart } from './restart-governor'
import { halt, startAfresh } from './start-and-stop'
import { reportRefusedRestart } from './supervision-reports'
import { isRunning, log, tellStatus, type Supervision, type Turn } from './turn'

/** A gateway isn't ready for the reload signal until this long after it has connected. */
const RELOAD_AFTER_CONNECT_MS = 8000
/** If the reload signal makes the gateway end, it has ended after this time. */
const RELOAD_SETTLES_MS = 1500

/** Why a gateway has to be restarted instead of reading its configuration again, in words for the log. */
const FALLBACKS = {
  not_running: 'Gateway reload requested while not running; falling back to restart',
  windows: 'Windows detected, falling back to Gateway restart for reload',
  channels_skipped: 'Gateway runs without channels, falling back to restart for reload',
  signal_error: 'Gateway reload signal failed, falling back to restart:',
  post_signal_unhealthy: 'Gateway did not stay running after reload signal, falling back to restart',
}
type FallbackCause = keyof typeof FALLBACKS

/** What is known of the gateway when it has to learn of a change. */
export interface ReloadRequest {
  /** Our own process, where it can be told to read its configuration again. */
  signalTo?: number
  /** The runtime's own setting, where it asks for a restart. */
  policy?: 'off' | 'restart'
  restartBecause?: FallbackCause
}

/** `persistent`: something has changed that the gateway must learn of, so a refused restart is tried again later. */
export function askRestart(turn: Turn, persistent: boolean): void {
  const { s } = turn
  if (s.startWaits) return log(turn, 'debug', 'Gateway restart already in progress, joining existing request')
  if (s.stopping && persistent)
    return log(turn, 'info', 'Gateway refresh dropped: the gateway is being stopped')
  if (s.start === 'live' || s.due.reconnect) return postpone(turn, persistent ? 'persistent' : 'once')

  // The governor limits restarts; a gateway that doesn't run is only started.
  if (isRunning(s) && !governorAllows(turn, persistent)) return
  const pidBefore = s.status.pid?.toString()
  log(turn, 'info', `[gateway-refresh] mode=restart requested pidBefore=${pidBefore ?? 'n/a'}`)
  halt(turn)
  s.restarting = { pidBefore }
  startAfresh(turn)
}

function governorAllows(turn: Turn, persistent: boolean): boolean {
  const { s, effects, now } = turn
  const { history, decision } = decideRestart(s.history, now)
  s.history = history
  if (decision.allow) return true
  effects.push(...reportRefusedRestart(decision, history))
  if (persistent) s.due.refusedRestart = now + decision.retryAfterMs
  // The page that asked for the restart may show it already; the present status corrects that.
  tellStatus(turn)
  return false
}

function postpone(turn: Turn, wanted: NonNullable<Supervision['restartWaits']>): void {
  const { s } = turn
  const reason = wanted === 'reload' ? 'reload' : 'restart'
  const state = `state=${s.status.state}, startLock=${s.start === 'live'}`
  if (s.restartWaits)
    log(turn, 'debug', `Gateway restart already deferred; keeping pending request (${reason}, ${state})`)
  else log(turn, 'info', `Deferring Gateway restart (${reason}) until startup/reconnect settles (${state})`)
  // Two different requests become one persistent restart, which does for both.
  s.restartWaits = (s.restartWaits ?? wanted) === wanted ? wanted : 'persistent'
}

/** Carries out the restart or reload that has waited for the end of a start. */
export function resumeRestart(turn: Turn): void {
  const { s, effects } = turn
  const waiting = s.restartWaits
  if (!waiting) return
  delete s.restartWaits
  if (waiting === 'reload' && isRunning(s)) {
    effects.push({ do: 'reload' })
    return
  }
  log(turn, 'info', 'Executing deferred Gateway restart now (start:finally)')
  askRestart(turn, waiting !== 'once')
}

export function askReload(turn: Turn, { signalTo, policy, restartBecause }: ReloadRequest): void {
  const { s, effects, now } = turn
  const { connectedAt = 0, state } = s.status
  // A start that has yet to begin reads the new configuration anyway.
  if (s.startWaits) return askRestart(turn, true)
  if (s.start === 'live' || s.due.reconnect) return postpone(turn, 'reload')
  if (policy) {
    log(turn, 'info', `[gateway-refresh] mode=reload result=policy_forced_restart policy=${policy}`)
    return askRestart(turn, true)
  }
  log(turn, 'info', `[gateway-refresh] mode=reload requested pid=${signalTo ?? 'n/a'} state=${state}`)
  if (signalTo === undefined || !isRunning(s)) return restartToReload(turn, 'not_running')
  if (restartBecause) return restartToReload(turn, restartBecause)
  if (now < connectedAt + RELOAD_AFTER_CONNECT_MS) {
    log(turn, 'info', `Gateway connected ${now - connectedAt}ms ago, the reload signal waits`)
    s.due.reload = connectedAt + RELOAD_AFTER_CONNECT_MS
    return
  }
  s.due.reloadSettled = now + RELOAD_SETTLES_MS
  s.signalledPid = signalTo
  effects.push({ do: 'signal', pid: signalTo })
}

export function onReloadSettled(turn: Turn): void {
  const { signalledPid, status } = turn.s
  if (!isRunning(turn.s)) return restartToReload(turn, 'post_signal_unhealthy')
  const pids = `pidBefore=${signalledPid} pidAfter=${status.pid ?? 'n/a'}`
  log(turn, 'info', `[gateway-refresh] mode=reload result=applied_in_place ${pids}`)
}

export function restartToReload(turn: Turn, cause: FallbackCause, ...details: unknown[]): void {
  delete turn.s.due.reloadSettled
  log(turn, 'warn', `[gateway-refresh] mode=reload result=fallback_restart cause=${cause}`)
  log(turn, cause === 'windows' ? 'debug' : 'warn', FALLBACKS[cause], ...details)
  askRestart(turn, true)
}
