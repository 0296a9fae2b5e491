/*
 * Decides which transports a request may use and in what order. The first rule that matches the
 * channel gives the order, from which disabled and benched transports are then removed. IPC is
 * never removed. The policy, the invokers and the bench times are module state shared by all
 * requests, and applying the policy resets the bench.
 */
import { isFlagOn, setFlag } from './ui-flags'

export type TransportName = 'ipc' | 'ws' | 'http'
export type TransportInvoker = (channel: string, args: unknown[]) => Promise<unknown>

interface TransportRule {
  /** A text that ends in "*" matches every channel that begins like it. */
  matcher: RegExp | string
  order: TransportName[]
}

interface TransportPolicy {
  enabled: { ws: boolean; http: boolean }
  rules: TransportRule[]
}

const BENCH_MS = 5000

/**
 * Order matters, since the first match wins: 'gateway:rpc' also matches the second rule and would
 * get IPC alone if that came first.
 */
const rulesWith = (gatewayRpc: TransportName[]): TransportRule[] => [
  { matcher: /^gateway:rpc$/, order: gatewayRpc },
  { matcher: /^gateway:/, order: ['ipc'] },
  { matcher: /.*/, order: ['ipc'] },
]

/**
 * Until the policy is applied, 'ws' is listed but disabled, so 'gateway:rpc' still resolves to
 * ['ipc'].
 */
let policy: TransportPolicy = { enabled: { ws: false, http: false }, rules: rulesWith(['ws', 'ipc']) }
const invokers = new Map<TransportName, TransportInvoker>()
/** Until when a transport that failed is left out. */
const benchedUntil = new Map<TransportName, number>()

export function registerTransport(name: Exclude<TransportName, 'ipc'>, invoker: TransportInvoker): void {
  invokers.set(name, invoker)
}

export const transportInvoker = (name: TransportName): TransportInvoker | undefined => invokers.get(name)

export function benchTransport(name: TransportName): void {
  if (name !== 'ipc') benchedUntil.set(name, performance.now() + BENCH_MS)
}

function setTransportPolicy(next: {
  enabled?: Partial<TransportPolicy['enabled']>
  rules?: TransportRule[]
}) {
  policy = { enabled: { ...policy.enabled, ...next.enabled }, rules: next.rules ?? policy.rules }
}

const matches = (matcher: RegExp | string, channel: string) => {
  if (matcher instanceof RegExp) return matcher.test(channel)
  return matcher.endsWith('*') ? channel.startsWith(matcher.slice(0, -1)) : channel === matcher
}

/**
 * With the switch on, if 'ws' is benched at 1000 ms, it is left out until 6000. At 3000,
 * 'gateway:rpc' gives ['http', 'ipc']; from 6000 on, 'ws' leads again.
 */
export function transportOrder(channel: string): TransportName[] {
  const order = policy.rules.find(rule => matches(rule.matcher, channel))?.order ?? ['ipc']
  return order.filter(
    name => name === 'ipc' || (policy.enabled[name] && (benchedUntil.get(name) ?? 0) <= performance.now()),
  )
}

export const isGatewayWsDiagnosticEnabled = (): boolean => isFlagOn('pendrix:gateway-ws-diagnostic')

/**
 * The flag must be stored first, because applying the policy reads it back from storage.
 */
export function setGatewayWsDiagnosticEnabled(on: boolean): void {
  setFlag('pendrix:gateway-ws-diagnostic', on)
  applyTransportPolicy()
}

/** The gateway's own transports are tried only while the developer switch is on. */
export function applyTransportPolicy(): void {
  // A changed switch starts afresh, without waiting for earlier benches to run out.
  benchedUntil.clear()
  const diagnostic = isGatewayWsDiagnosticEnabled()
  setTransportPolicy({
    enabled: { ws: diagnostic, http: diagnostic },
    rules: rulesWith(diagnostic ? ['ws', 'http', 'ipc'] : ['ipc']),
  })
}
