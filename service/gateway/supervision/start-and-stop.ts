import { scheduleReconnect, reportAttempt } from './reconnect'
import { recordRestart } from './restart-governor'
import { reportRestart } from './supervision-reports'
import { isRunning, isStarting, log, setStatus, tellStatus, type Turn } from './turn'

export function askStart(turn: Turn): void {
  const { s } = turn
  if (isStarting(s))
    return log(turn, 'debug', 'Gateway start ignored because a start flow is already in progress')
  if (isRunning(s)) {
    log(turn, 'debug', 'Gateway already running, skipping start')
    return tellStatus(turn)
  }
  log(turn, 'info', `Gateway start requested (port=${s.status.port})`)
  startAfresh(turn)
}

/** Starts the gateway because somebody asks for it: earlier failures don't count any more. */
export function startAfresh(turn: Turn): void {
  turn.s.reconnectAttempts = 0
  turn.s.shortRuns = 0
  queueStart(turn)
}

export function queueStart(turn: Turn): void {
  turn.s.startWaits = true
  delete turn.s.due.reconnect
  beginStart(turn)
}

/** Begins the start that waits, unless a stop or another start is still under way. Nobody can use the gateway meanwhile. */
function beginStart(turn: Turn): void {
  const { s, effects } = turn
  if (!s.startWaits) return
  if (s.status.state !== 'starting')
    setStatus(turn, { state: 'starting', reconnectAttempts: s.reconnectAttempts })
  if (s.stopping || s.start) return
  s.startWaits = false
  s.start = 'live'
  s.crashed = false
  effects.push({ do: 'start' })
}

/** Stops the gateway, gives up a start that is under way, and cancels everything that was planned. */
export function halt(turn: Turn): void {
  const { s, effects } = turn
  if (s.start === 'live') {
    s.start = 'overtaken'
    effects.push({ do: 'abandonStart' })
  }
  s.startWaits = false
  s.due = {}
  delete s.restarting
  delete s.restartWaits
  effects.push({ do: 'answer' })
  if (s.stopping) return
  s.stopping = true
  effects.push({ do: 'stop' })
}

export function onStopped(turn: Turn): void {
  const { s } = turn
  s.stopping = false
  // A restart or reload that was asked for during the stop was meant for a running gateway, and must not start it.
  if (!s.startWaits) s.due = {}
  setStatus(turn, {
    state: 'stopped',
    error: undefined,
    pid: undefined,
    connectedAt: undefined,
    uptime: undefined,
  })
  beginStart(turn)
}

export function onConnected(turn: Turn, pid: number | undefined): void {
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
}

export function onFailedStart(turn: Turn, { error, hopeless }: { error: unknown; hopeless: boolean }): void {
  const { s, effects } = turn
  const wasOvertaken = s.start === 'overtaken'
  delete s.start
  if (wasOvertaken) return beginStart(turn)

  if (s.restarting && !hopeless) {
    const message = 'Gateway restart: start() failed after stop(), enabling auto-reconnect recovery'
    log(turn, 'warn', message, error)
  }
  const isLost = s.crashed || s.restarting !== undefined || s.reconnectAttempts > 0
  delete s.restarting
  if (s.reconnectAttempts > 0) {
    log(turn, 'error', 'Gateway reconnection attempt failed:', error)
    reportAttempt(turn, error)
  }
  setStatus(turn, { state: 'error', error: String(error) })
  effects.push({ do: 'answer', error })
  if (hopeless) delete s.restartWaits
  // A restart that waits brings the gateway back too.
  else if (isLost && !s.restartWaits) scheduleReconnect(turn)
}
