import { isRecord } from '../read-record'

/** A request over one of the diagnostic transports, which developers switch on to look for faults in the usual one. */
export interface GatewayRpcCall {
  method: string
  params: unknown
  timeoutMs: number
}

export const DEFAULT_TIMEOUT_MS = 15_000

/** Reads the arguments of "gateway:rpc", the only channel that the diagnostic transports carry. */
export function readGatewayRpcCall(transport: string, channel: string, args: unknown[]): GatewayRpcCall {
  if (channel !== 'gateway:rpc') throw new Error(`${transport} does not support channel: ${channel}`)
  const [method, params, timeoutMs] = args
  if (typeof method !== 'string') throw new Error('gateway:rpc requires method string')
  if (method === 'config.patch') {
    if (!isRecord(params)) throw new Error('gateway:rpc config.patch requires object params')
    if (!isRecord(params.patch)) throw new Error('gateway:rpc config.patch requires object patch')
  }
  return { method, params, timeoutMs: Number(timeoutMs) > 0 ? Number(timeoutMs) : DEFAULT_TIMEOUT_MS }
}

/** Brings the gateway's answer into the form in which the service process passes it on. Throws a refusal. */
export function readGatewayAnswer(answer: unknown, refusal: string): unknown {
  if (!isRecord(answer)) return outcome(answer)
  const isResponse = answer.type === 'res'
  if ((isResponse || 'ok' in answer) && (answer.ok === false || answer.error)) {
    throw new Error(gatewayErrorText(answer.error ?? refusal))
  }
  return outcome((isResponse ? answer.payload : answer.data) ?? answer)
}

const outcome = (result: unknown): unknown =>
  isRecord(result) && 'success' in result ? result : { success: true, result }

/** The error's message with its code, which developers look up. */
export function gatewayErrorText(error: unknown): string {
  if (typeof error === 'string') return error
  if (!isRecord(error) || typeof error.message !== 'string') return JSON.stringify(error) ?? 'unknown'
  const { code, message } = error
  return typeof code === 'string' || typeof code === 'number' ? `${code}: ${message}` : message
}
