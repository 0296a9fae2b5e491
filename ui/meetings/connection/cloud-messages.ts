import { isRecord, number } from '../../base/read-record'

/** What the meeting cloud says on its sockets. */
export interface CloudMessage {
  type: string
  [field: string]: unknown
}

export const isCloudMessage = (value: unknown): value is CloudMessage =>
  isRecord(value) && typeof value.type === 'string'

/** A field may stand in the message itself or in its `data`. */
function fieldOf(message: unknown, name: string): unknown {
  if (!isRecord(message)) return undefined
  return message[name] ?? (isRecord(message.data) ? message.data[name] : undefined)
}

export const cloudErrorCode = (message: unknown): number | undefined => number(fieldOf(message, 'code'))

/** "" when the cloud gives no reason. */
export function cloudErrorMessage(reason: unknown): string {
  if (typeof reason === 'string') return reason.trim()
  if (!isRecord(reason)) return ''
  const data = isRecord(reason.data) ? reason.data : {}
  const text = [reason.message, data.message].find(value => typeof value === 'string' && value.trim())
  return typeof text === 'string' ? text.trim() : ''
}

export const BUSY = 1003

/** The cloud takes no sound for a while, and the meeting goes on. */
export const isBusyCloud = (message: unknown): boolean =>
  cloudErrorCode(message) === BUSY && fieldOf(message, 'retryable') !== false

export const BUSY_RETRY_MIN_MS = 500
export const BUSY_RETRY_MAX_MS = 5000

/** How long a busy cloud asks to be left alone. */
export function busyRetryAfterMs(message: unknown): number | undefined {
  const wait = number(fieldOf(message, 'retryAfterMs'))
  return wait && wait > 0 ? Math.min(Math.max(wait, BUSY_RETRY_MIN_MS), BUSY_RETRY_MAX_MS) : undefined
}
