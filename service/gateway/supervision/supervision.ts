import type { GatewayStatus } from '#contract/gateway-status'
import { decideRestart, noRestarts, recordRestart, type RestartHistory } from './restart-governor'
import {
  reportReconnect,
  reportRefusedRestart,
  reportRestart,
  type ReconnectTotals,
  type Report,
} from './supervision-reports'

/**
 * The life of the gateway: how it is started, watched, brought back, restarted and stopped. `nextSupervision` decides;
 * it knows neither processes nor sockets nor clocks. `manager.ts` tells it what happens and carries out what it answers.
 */

const MAX_RECONNECT_ATTEMPTS = 10
const RECONNECT_BASE_DELAY_MS = 1000
const RECONNECT_MAX_DELAY_MS = 30_000
/** A gateway that has just connected isn't ready for the reload signal. */
const RELOAD_AFTER_CONNECT_MS = 8000
/** Until then a gateway that the signal has brought down is gone. */
const RELOAD_SETTLES_MS = 1500

/** What happens by itself, and when (ms since the epoch). */
type Deadlines = Partial<Record<Deadline, number>>
type Deadline = 'reconnect' | 'restart' | 'refusedRestart' | 'reload' | 'reloadSettled'

export interface Supervision {
  /** What everybody is told. */
  status: GatewayStatus
  /** Somebody wants the gateway to run: a lost one is brought back. */
  wanted: boolean
  /** A start that begins as soon as nothing else is under way. */
  startWaits: boolean
  /** One at a time. One that a stop has overtaken is still winding up: how it ends is of no interest. */
  start?: 'live' | 'overtaken'
  stopping: boolean
  /** The start that waits or runs belongs to a restart. */
  restarting?: { pidBefore?: string }
  /** A restart that begins when the present start has ended. "persistent": asked for again when it is refused. */
  restartWaits?: 'once' | 'persistent'
  /** The process ended while it was being started. */
  crashed: boolean
  /** Starts in a row that were to bring a lost gateway back. */
  reconnectAttempts: number
  reconnects: ReconnectTotals
  history: RestartHistory
  due: Deadlines
}

export const stopped = (port: number): Supervision => ({
  status: { state: 'stopped', port },
  wanted: false,
  startWaits: false,
  stopping: false,
  crashed: false,
  reconnectAttempts: 0,
  reconnects: { attempts: 0, successes: 0 },
  history: noRestarts,
  due: {},
})

export type SupervisionEvent =
  | { is: 'startAsked' | 'stopAsked' }
  /** Persistent: something has changed that the gateway must learn of. */
  | { is: 'restartAsked'; persistent: boolean }
  | { is: 'restartAskedSoon' | 'reloadAskedSoon'; delayMs: number }
  /** `signalTo`: our own process, where it can be told to read its configuration again. */
  | { is: 'reloadAsked'; signalTo?: number; restartBecause?: string }
  | { is: 'reloadFailed'; error: unknown }
  | { is: 'launched'; pid: number | undefined }
  | { is: 'repaired' }
  | { is: 'connected'; pid: number | undefined }
  /** `hopeless`: another attempt would end the same way. */
  | { is: 'startFailed'; error: unknown; hopeless: boolean }
  | { is: 'stopped' }
  /** Our own process has ended. */
  | { is: 'exited' }
  | { is: 'disconnected' }
  /** A deadline may have passed. */
  | { is: 'time' }

export type Effect =
  /** `abandonStart` tells the live start that nobody wants it any more. */
  | { do: 'start' | 'abandonStart' | 'stop' | 'reload' }
  | { do: 'signal'; pid: number }
  | { do: 'tell'; status: GatewayStatus }
  /** Whoever waits for the start gets the answer. */
  | { do: 'answer'; error?: unknown }
  | Report

/** One event's turn: the record that it changes, and what is to be done. */
interface Turn {
  s: Supervision
  effects: Effect[]
  now: number
}

export const isStarting = ({ start, startWaits }: Supervision): boolean => startWaits || start === 'live'

export const nextDeadline = ({ due }: Supervision): number => Math.min(...Object.values(due), Infinity)

export function nextSupervision(before: Supervision, event: SupervisionEvent, now: number) {
  const turn: Turn = {
    s: { ...before, status: { ...before.status }, due: { ...before.due } },
    effects: [],
    now,
  }
  happen(turn, event)
  return { supervision: turn.s, effects: turn.effects }
}

/** Something has changed that the gateway must learn of, if it runs. */
const isChange = (event: SupervisionEvent): boolean =>
  event.is === 'restartAsked'
    ? event.persistent
    : ['restartAskedSoon', 'reloadAskedSoon', 'reloadAsked'].includes(event.is)

function happen(turn: Turn, event: SupervisionEvent): void {
  const { s, now } = turn
  // Whoever reports a change still sees the gateway run, and doesn't mean to bring it back.
  if (isChange(event) && s.stopping && !s.startWaits)
    return log(turn, 'info', 'Gateway refresh dropped: the gateway is being stopped')
  switch (event.is) {
    case 'startAsked':
      return askStart(turn)
    case 'stopAsked':
      log(turn, 'info', 'Gateway stop requested')
      return halt(turn)
    case 'restartAsked':
      return askRestart(turn, event.persistent)
    case 'restartAskedSoon':
      log(turn, 'debug', `Gateway restart debounced (will fire in ${event.delayMs}ms)`)
      s.due.restart = now + event.delayMs
      return
    case 'reloadAskedSoon':
      log(turn, 'debug', `Gateway reload debounced (will fire in ${event.delayMs}ms)`)
      s.due.reload = now + event.delayMs
      return
    case 'reloadAsked':
      return askReload(turn, event)
    case 'reloadFailed':
      return restartToReload(turn, 'signal_error', event.error)
    case 'launched':
      return setStatus(turn, { pid: event.pid })
    case 'repaired':
      s.reconnectAttempts = 0
      return setStatus(turn, { error: undefined, reconnectAttempts: 0 })
    case 'connected':
      return onConnected(turn, event.pid)
    case 'startFailed':
      return onFailedStart(turn, event)
    case 'stopped':
      s.stopping = false
      setStatus(turn, {
        state: 'stopped',
        error: undefined,
        pid: undefined,
        connectedAt: undefined,
        uptime: undefined,
      })
      return beginStart(turn)
    case 'exited':
      delete s.status.pid
      // The start that is under way notices it too, and may launch another.
      if (s.start === 'live') s.crashed = true
      else if (!s.stopping) onLost(turn)
      return
    case 'disconnected':
      if (s.status.state === 'running' && !s.stopping) onLost(turn)
      return
    case 'time':
      for (let next = takeDeadline(turn); next; next = takeDeadline(turn)) onDeadline(turn, next)
  }
}

function askStart(turn: Turn): void {
  const { s } = turn
  if (isStarting(s))
    return log(turn, 'debug', 'Gateway start ignored because a start flow is already in progress')
  if (s.status.state === 'running' && !s.stopping) {
    log(turn, 'debug', 'Gateway already running, skipping start')
    return tell(turn)
  }
  log(turn, 'info', `Gateway start requested (port=${s.status.port})`)
  s.reconnectAttempts = 0
  queueStart(turn)
}

function queueStart(turn: Turn): void {
  const { s } = turn
  s.wanted = true
  s.startWaits = true
  delete s.due.reconnect
  beginStart(turn)
}

function beginStart(turn: Turn): void {
  const { s, effects } = turn
  if (!s.startWaits || s.stopping) return
  if (s.status.state !== 'starting')
    setStatus(turn, { state: 'starting', reconnectAttempts: s.reconnectAttempts })
  if (s.start) return
  s.startWaits = false
  s.start = 'live'
  s.crashed = false
  effects.push({ do: 'start' })
}

/** Ends whatever runs, and forgets whatever was to come. */
function halt(turn: Turn): void {
  const { s, effects } = turn
  if (s.start === 'live') {
    s.start = 'overtaken'
    effects.push({ do: 'abandonStart' })
  }
  s.wanted = false
  s.startWaits = false
  s.due = {}
  delete s.restarting
  delete s.restartWaits
  effects.push({ do: 'answer' })
  if (s.stopping) return
  s.stopping = true
  effects.push({ do: 'stop' })
}

function askRestart(turn: Turn, persistent: boolean): void {
  const { s } = turn
  if (s.startWaits) return log(turn, 'debug', 'Gateway restart already in progress, joining existing request')
  if (s.start === 'live' || s.status.state === 'reconnecting') return postponeRestart(turn, persistent)

  // One that doesn't run is only started.
  const isRunning = s.status.state === 'running' && !s.stopping
  if (isRunning && !governorAllows(turn, persistent)) return
  const pidBefore = s.status.pid?.toString()
  log(turn, 'info', `[gateway-refresh] mode=restart requested pidBefore=${pidBefore ?? 'n/a'}`)
  halt(turn)
  s.restarting = { pidBefore }
  s.reconnectAttempts = 0
  queueStart(turn)
}

function governorAllows(turn: Turn, persistent: boolean): boolean {
  const { s, effects, now } = turn
  const { history, decision } = decideRestart(s.history, now)
  s.history = history
  if (decision.allow) return true
  effects.push(...reportRefusedRestart(decision, history))
  if (persistent) s.due.refusedRestart = now + decision.retryAfterMs
  // Whoever asked may be showing a restart already.
  tell(turn)
  return false
}

function postponeRestart(turn: Turn, persistent: boolean): void {
  const { s } = turn
  log(
    turn,
    s.restartWaits ? 'debug' : 'info',
    `Deferring Gateway restart until startup/reconnect settles (state=${s.status.state})`,
  )
  if (persistent || !s.restartWaits) s.restartWaits = persistent ? 'persistent' : 'once'
}

function resumeRestart(turn: Turn): void {
  const waiting = turn.s.restartWaits
  if (!waiting) return
  delete turn.s.restartWaits
  log(turn, 'info', 'Executing deferred Gateway restart now')
  askRestart(turn, waiting === 'persistent')
}

function onConnected(turn: Turn, pid: number | undefined): void {
  const { s, effects, now } = turn
  const { restarting } = s
  delete s.start
  delete s.restarting
  if (s.reconnectAttempts > 0) reportAttempt(turn)
  s.reconnectAttempts = 0
  s.history = { ...s.history, runningSince: now }
  setStatus(turn, { state: 'running', connectedAt: now, pid, error: undefined })
  if (restarting) {
    s.history = recordRestart(s.history, now)
    effects.push(...reportRestart(restarting.pidBefore, pid?.toString(), s.history))
  }
  effects.push({ do: 'answer' })
  resumeRestart(turn)
}

function onFailedStart(turn: Turn, { error, hopeless }: { error: unknown; hopeless: boolean }): void {
  const { s, effects } = turn
  const wasOvertaken = s.start === 'overtaken'
  delete s.start
  if (wasOvertaken) return beginStart(turn)

  const isLost = s.crashed || s.restarting !== undefined || s.reconnectAttempts > 0
  delete s.restarting
  if (s.reconnectAttempts > 0) {
    log(turn, 'error', 'Gateway reconnection attempt failed:', error)
    reportAttempt(turn, error)
  }
  setStatus(turn, { state: 'error', error: String(error) })
  effects.push({ do: 'answer', error })
  if (hopeless) delete s.restartWaits
  resumeRestart(turn)
  if (isLost && !hopeless && !s.stopping) scheduleReconnect(turn)
}

/** The gateway ran, or was about to, and is gone. */
function onLost(turn: Turn): void {
  if (turn.s.status.state === 'running') setStatus(turn, { state: 'stopped' })
  scheduleReconnect(turn)
}

function scheduleReconnect(turn: Turn): void {
  const { s, now } = turn
  if (!s.wanted) return log(turn, 'debug', 'Gateway reconnect skipped (auto-reconnect disabled)')
  if (s.due.reconnect) return
  if (s.reconnectAttempts >= MAX_RECONNECT_ATTEMPTS) {
    log(turn, 'error', `Gateway reconnect failed: max attempts reached (${MAX_RECONNECT_ATTEMPTS})`)
    return setStatus(turn, {
      state: 'error',
      error: 'Failed to reconnect after maximum attempts',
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

const reconnectDelay = (attemptsBefore: number) =>
  Math.min(RECONNECT_BASE_DELAY_MS * 2 ** attemptsBefore, RECONNECT_MAX_DELAY_MS)

function askReload(turn: Turn, { signalTo, restartBecause }: { signalTo?: number; restartBecause?: string }) {
  const { s, effects, now } = turn
  const { state, connectedAt = 0 } = s.status
  if (isStarting(s) || state === 'reconnecting') return askRestart(turn, true)
  if (restartBecause) return restartToReload(turn, restartBecause)
  if (signalTo === undefined || state !== 'running') return restartToReload(turn, 'not_running')
  if (now < connectedAt + RELOAD_AFTER_CONNECT_MS) {
    log(turn, 'info', `Gateway connected ${now - connectedAt}ms ago, the reload signal waits`)
    s.due.reload = connectedAt + RELOAD_AFTER_CONNECT_MS
    return
  }
  s.due.reloadSettled = now + RELOAD_SETTLES_MS
  effects.push({ do: 'signal', pid: signalTo })
}

function restartToReload(turn: Turn, cause: string, ...details: unknown[]): void {
  delete turn.s.due.reloadSettled
  log(turn, 'warn', `[gateway-refresh] mode=reload result=fallback_restart cause=${cause}`, ...details)
  askRestart(turn, true)
}

/** The earliest deadline that has passed; it is due no more. */
function takeDeadline({ s, now }: Turn): Deadline | undefined {
  const at = nextDeadline(s)
  if (at > now) return undefined
  const [deadline] = Object.entries(s.due).find(([, time]) => time === at) as [Deadline, number]
  delete s.due[deadline]
  return deadline
}

function onDeadline(turn: Turn, deadline: Deadline): void {
  const { s, effects } = turn
  switch (deadline) {
    case 'reconnect':
      s.reconnects = { ...s.reconnects, attempts: s.reconnects.attempts + 1 }
      return queueStart(turn)
    case 'restart':
    case 'refusedRestart':
      return askRestart(turn, true)
    case 'reload':
      effects.push({ do: 'reload' })
      return
    case 'reloadSettled':
      if (s.status.state === 'running')
        return log(turn, 'info', '[gateway-refresh] mode=reload result=applied_in_place')
      return restartToReload(turn, 'post_signal_unhealthy')
  }
}

function setStatus(turn: Turn, changes: { [Key in keyof GatewayStatus]?: GatewayStatus[Key] | undefined }) {
  const { s, now } = turn
  const before = s.status.state
  const merged = { ...s.status, ...changes }
  if (merged.state === 'running' && merged.connectedAt) merged.uptime = now - merged.connectedAt
  const present = Object.entries(merged).filter(([, value]) => value !== undefined)
  s.status = Object.fromEntries(present) as unknown as GatewayStatus
  if (before !== s.status.state) log(turn, 'debug', `Gateway state changed: ${before} -> ${s.status.state}`)
  tell(turn)
}

function tell({ s, effects }: Turn): void {
  effects.push({ do: 'tell', status: s.status })
}

function log(
  { effects }: Turn,
  level: (Effect & { do: 'log' })['level'],
  message: string,
  ...details: unknown[]
): void {
  effects.push({ do: 'log', level, message, details })
}

function reportAttempt({ s, effects }: Turn, failure?: unknown): void {
  if (failure === undefined) s.reconnects = { ...s.reconnects, successes: s.reconnects.successes + 1 }
  const attemptNo = s.reconnectAttempts
  const attempt = { attemptNo, maxAttempts: MAX_RECONNECT_ATTEMPTS, delayMs: reconnectDelay(attemptNo - 1) }
  effects.push(reportReconnect(attempt, s.reconnects, failure))
}
