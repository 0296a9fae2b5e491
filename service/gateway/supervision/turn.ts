import type { GatewayStatus } from '#contract/gateway-status'
import { noRestarts, type RestartHistory } from './restart-governor'
import type { ReconnectTotals, Report } from './supervision-reports'

/** What happens by itself, and when (ms since the epoch). */
type Deadlines = Partial<Record<Deadline, number>>
export type Deadline = 'reconnect' | 'restart' | 'refusedRestart' | 'reload' | 'reloadSettled'

/** All that is known about the gateway's life. */
export interface Supervision {
  /** What everybody is told. */
  status: GatewayStatus
  /** A start that begins as soon as nothing else is under way. */
  startWaits: boolean
  /** One at a time. One that a stop has overtaken is still winding up: how it ends is of no interest. */
  start?: 'live' | 'overtaken'
  stopping: boolean
  /** The start that waits or runs belongs to a restart. */
  restarting?: { pidBefore?: string }
  /**
   * A restart that begins when the present start has ended. "persistent": asked for again when it is refused. "reload":
   * a gateway that runs then only has to read its configuration again.
   */
  restartWaits?: 'once' | 'persistent' | 'reload'
  /** The process ended while it was being started. */
  crashed: boolean
  /** Starts in a row that were to bring a lost gateway back. */
  reconnectAttempts: number
  /** Connections in a row that were lost soon: each start succeeds, and the gateway can't stay. */
  shortRuns: number
  reconnects: ReconnectTotals
  history: RestartHistory
  due: Deadlines
}

export const stopped = (port: number): Supervision => ({
  status: { state: 'stopped', port },
  startWaits: false,
  stopping: false,
  crashed: false,
  reconnectAttempts: 0,
  shortRuns: 0,
  reconnects: { attempts: 0, successes: 0 },
  history: noRestarts,
  due: {},
})

export type Effect =
  /** `abandonStart` tells the live start that nobody wants it any more. */
  | { do: 'start' | 'abandonStart' | 'stop' | 'reload' }
  | { do: 'signal'; pid: number }
  | { do: 'tell'; status: GatewayStatus }
  /** Whoever waits for the start gets the answer. */
  | { do: 'answer'; error?: unknown }
  | Report

/** One event's turn: the record that it changes, and what is to be done. */
export interface Turn {
  s: Supervision
  effects: Effect[]
  now: number
}

export const isStarting = ({ start, startWaits }: Supervision): boolean => startWaits || start === 'live'

/** With a connection, which no stop is about to end. */
export const isRunning = ({ status, stopping }: Supervision): boolean =>
  status.state === 'running' && !stopping

/** Changes the status and tells it. A field that is given as undefined goes. */
export function setStatus(
  turn: Turn,
  changes: { [Key in keyof GatewayStatus]?: GatewayStatus[Key] | undefined },
): void {
  const { s, now } = turn
  const before = s.status.state
  const merged = { ...s.status, ...changes }
  if (merged.state === 'running' && merged.connectedAt) merged.uptime = now - merged.connectedAt
  const present = Object.entries(merged).filter(([, value]) => value !== undefined)
  s.status = Object.fromEntries(present) as unknown as GatewayStatus
  if (before !== s.status.state) log(turn, 'debug', `Gateway state changed: ${before} -> ${s.status.state}`)
  tellStatus(turn)
}

export function tellStatus({ s, effects }: Turn): void {
  effects.push({ do: 'tell', status: s.status })
}

export function log(
  { effects }: Turn,
  level: (Report & { do: 'log' })['level'],
  message: string,
  ...details: unknown[]
): void {
  effects.push({ do: 'log', level, message, details })
}
