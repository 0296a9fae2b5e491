import { decideRestart } from './restart-governor'
import { halt, startAfresh } from './start-and-stop'
import { reportRefusedRestart } from './supervision-reports'
import { isRunning, log, tellStatus, type Supervision, type Turn } from './turn'

/** Why a gateway has to be restarted to learn of a change, in words for the log. */
const FALLBACKS = {
  not_running: 'Gateway reload requested while not running; falling back to restart',
  channels_skipped: 'Gateway runs without channels, falling back to restart for reload',
  refused: 'Gateway refused to reload its credentials, falling back to restart:',
}

/** What is known of the gateway when it has to learn of a change. */
export interface ReloadRequest {
  /** The runtime's own setting, where it asks for a restart. */
  policy?: 'off' | 'restart'
  /** The gateway was launched without channels, and takes none up before a restart, though there are some by now. */
  lacksChannels?: boolean
}

/** `persistent`: something has changed that the gateway must learn of, so a refused restart is tried again later. */
export function askRestart(turn: Turn, persistent: boolean): void {
  const { s } = turn
  if (s.startWaits) return log(turn, 'debug', 'Gateway restart already in progress, joining existing request')
  if (s.stopping && persistent)
    return log(turn, 'info', 'Gateway refresh dropped: the gateway is being stopped')
  if (isComing(s)) return postpone(turn, persistent ? 'persistent' : 'once')

  // The governor limits restarts; a gateway that doesn't run is only started.
  if (isRunning(s) && !governorAllows(turn, persistent)) return
  const pidBefore = s.status.pid?.toString()
  log(turn, 'info', `[gateway-refresh] mode=restart requested pidBefore=${pidBefore ?? 'n/a'}`)
  halt(turn)
  s.restarting = { pidBefore }
  startAfresh(turn)
}

/** Whether a start is under way, or will begin by itself because the gateway was lost. */
const isComing = ({ start, due }: Supervision): boolean => start === 'live' || due.reconnect !== undefined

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

export function askReload(turn: Turn, { policy, lacksChannels }: ReloadRequest): void {
  const { s, effects } = turn
  // A start that has yet to begin reads the new configuration anyway.
  if (s.startWaits) return askRestart(turn, true)
  if (isComing(s)) return postpone(turn, 'reload')
  if (policy) {
    log(turn, 'info', `[gateway-refresh] mode=reload result=policy_forced_restart policy=${policy}`)
    return askRestart(turn, true)
  }
  const { pid = 'n/a', state } = s.status
  log(turn, 'info', `[gateway-refresh] mode=reload requested pid=${pid} state=${state}`)
  if (!isRunning(s)) return restartToReload(turn, 'not_running')
  if (lacksChannels) return restartToReload(turn, 'channels_skipped')
  effects.push({ do: 'reloadSecrets' })
}

export function onReloadFailed(turn: Turn, error: unknown): void {
  if (isRunning(turn.s)) restartToReload(turn, 'refused', error)
  // Only the connection may have been lost, so the gateway is asked again when it is back.
  else if (isComing(turn.s)) postpone(turn, 'reload')
}

function restartToReload(turn: Turn, cause: keyof typeof FALLBACKS, ...details: unknown[]): void {
  log(turn, 'warn', `[gateway-refresh] mode=reload result=fallback_restart cause=${cause}`)
  log(turn, 'warn', FALLBACKS[cause], ...details)
  askRestart(turn, true)
}
