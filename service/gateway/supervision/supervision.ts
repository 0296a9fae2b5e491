import { onLost } from './reconnect'
import {
  askReload,
  askRestart,
  onReloadFailed,
  resumeRestart,
  type ReloadRequest,
} from './restart-and-reload'
import { askStart, halt, onConnected, onFailedStart, onStopped, queueStart } from './start-and-stop'
import { isRunning, log, setStatus, type Deadline, type Supervision, type Turn } from './turn'

/**
 * The life of the gateway: how it is started, watched, brought back, restarted and stopped. `nextSupervision` decides;
 * it knows neither processes nor sockets nor clocks. `manager.ts` tells it what happens and carries out the effects.
 */

export type SupervisionEvent =
  | { is: 'startAsked' | 'stopAsked' }
  /** `persistent`: something has changed that the gateway must learn of. */
  | { is: 'restartAsked'; persistent: boolean }
  | { is: 'restartAskedSoon' | 'reloadAskedSoon'; delayMs: number }
  | ({ is: 'reloadAsked' } & ReloadRequest)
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

function happen(turn: Turn, event: SupervisionEvent): void {
  const { s, now } = turn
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
      return onReloadFailed(turn, event.error)
    case 'launched':
      return setStatus(turn, { pid: event.pid })
    case 'repaired':
      return setStatus(turn, { error: undefined, reconnectAttempts: 0 })
    case 'connected':
      onConnected(turn, event.pid)
      return resumeRestart(turn)
    case 'startFailed':
      onFailedStart(turn, event)
      return resumeRestart(turn)
    case 'stopped':
      return onStopped(turn)
    case 'exited':
      delete s.status.pid
      // A start that is under way notices the exit by itself, and may launch the gateway again.
      if (s.start === 'live') s.crashed = true
      else if (!s.stopping) onLost(turn)
      return
    case 'disconnected':
      if (isRunning(s)) onLost(turn)
      return
    case 'time':
      for (let next = takeDeadline(turn); next; next = takeDeadline(turn)) onDeadline(turn, next)
  }
}

/** Removes the earliest deadline that has passed, and returns it. */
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
  }
}
