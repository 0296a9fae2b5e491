import type { EventEmitter } from 'node:events'
import { isJsonObject, type JsonObject } from '../../core/json-object'
import { logger } from '../../core/logger'
import type { GatewayEvents } from '../gateway-events'
import type { PendingRequests } from './pending-requests'

type Emitter = EventEmitter<GatewayEvents>

/** Hands an answer to the request that waits for it, and emits every other message as an event. */
export function handleMessage(message: unknown, pending: PendingRequests, events: Emitter): void {
  if (!isJsonObject(message)) return logger.debug('Received non-object Gateway message')
  if (settleRequest(message, pending)) return
  if (message.type === 'event' && typeof message.event === 'string')
    return dispatchProtocolEvent(events, message.event, message.payload)
  if (message.jsonrpc === '2.0' && typeof message.method === 'string' && !('id' in message))
    return dispatchJsonRpcNotification(events, message)
  events.emit('message', message)
}

function settleRequest(message: JsonObject, pending: PendingRequests): boolean {
  const answer = readAnswer(message)
  if (!answer) return false
  const { id, failure, payload } = answer
  return failure ? pending.reject(id, new Error(failure)) : pending.resolve(id, payload)
}

interface Answer {
  /** The id of the request. */
  id: string
  /** Empty unless the request has failed. */
  failure: string
  payload: unknown
}

/** Reads an answer in either of the two forms that the gateway may use; undefined for any other message. */
export function readAnswer(message: JsonObject): Answer | undefined {
  const { id, error } = message
  if (typeof id !== 'string') return undefined
  if (message.type === 'res') {
    const failure = errorWords(error) || (message.ok === false ? 'Unknown error' : '')
    return { id, failure, payload: message.payload ?? message }
  }
  if (message.jsonrpc !== '2.0' || !('result' in message || 'error' in message)) return undefined
  return { id, failure: typeof error === 'string' ? error : errorWords(error), payload: message.result }
}

/** The error's message, else the whole error as JSON; empty when there is no error. */
const errorWords = (error: unknown): string => (error ? (ownWords(error) ?? JSON.stringify(error)) : '')

const ownWords = (error: unknown): string | undefined =>
  isJsonObject(error) && typeof error.message === 'string' && error.message ? error.message : undefined

function dispatchProtocolEvent(events: Emitter, event: string, payload: unknown): void {
  if (event === 'tick') return
  if (event === 'chat') events.emit('chat:message', { message: payload })
  else if (event === 'channel.status') events.emit('channel:status', payload)
  else events.emit('notification', { method: event, params: payload })
}

function dispatchJsonRpcNotification(events: Emitter, notification: JsonObject): void {
  const { method, params } = notification
  events.emit('notification', notification)
  if (method === 'channel.status_changed') events.emit('channel:status', params)
  else if (method === 'chat.message_received') events.emit('chat:message', params)
  else if (method === 'error') events.emit('error', new Error(ownWords(params) ?? 'Gateway error'))
  else logger.debug(`Unknown Gateway notification: ${String(method)}`)
}
