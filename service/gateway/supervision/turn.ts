import type { GatewayStatus } from '#contract/gateway-status'
import { noRestarts, type RestartHistory } from './restart-governor'
import type { ReconnectTotals, Report } from './supervision-reports'

/** When each planned step is due, in milliseconds since 1970. */
type Deadlines = Partial<Record<Deadline, number>>
export type Deadline = 'reconnect' | 'restart' | 'refusedRestart' | 'reload'

/** All that is known about the gateway's life. */
export interface Supervision {
  /** The status that is told to everybody. */
  status: GatewayStatus
  /** A start that begins as soon as nothing else is under way. */
  startWaits: boolean
  /** The start that is under way. After a stop it is "overtaken": it still winds up, but its outcome is ignored. */
  start?: 'live' | 'overtaken'
  stopping: boolean
  /** Set when the start that waits or is under way belongs to a restart. */
  restarting?: { pidBefore?: string }
  /**
   * A restart that begins when the present start has ended. "persistent": when it is refused, it is tried again later.
   * "reload": if the gateway runs by then, it only has to read its configuration again.
   */
  restartWaits?: 'once' | 'persistent' | 'reload'
  /** Whether the gateway's process has ended during the present start. */
  crashed: boolean
  /** Attempts in a row to bring a lost gateway back. */
  reconnectAttempts: number
  /** How many times in a row the gateway was lost soon after a successful start. */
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
  | { do: 'start' | 'abandonStart' | 'stop' | 'reload' | 'reloadSecrets' }
  | { do: 'tell'; status: GatewayStatus }
  /** Tells those who wait for the start that it has ended, and with which error. */
  | { do: 'answer'; error?: unknown }
  | Report

/** The handling of one event: the record `s` that it changes, and the effects that are to be carried out. */
export interface Turn {
  s: Supervision
  effects: Effect[]
  now: number
}

export const isStarting = ({ start, startWaits }: Supervision): boolean => startWaits || start === 'live'

/** Whether the gateway is connected and isn't being stopped. */
export const isRunning = ({ status, stopping }: Supervision): boolean =>
  status.state === 'running' && !stopping

/** Changes the status and tells everybody. A field that is given as undefined is removed. */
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
