import type { LogLevel } from '#contract/log'
import { apiRequest } from './api-request'

const MAX_MESSAGE_CHARS = 16_000

/** Sends a line to the service process's log; never fails and never waits. */
function log(level: LogLevel, message: string, context?: unknown): void {
  const entry = {
    level,
    message: message.slice(0, MAX_MESSAGE_CHARS),
    ...(context !== undefined && { context: serialize(context) }),
  }
  apiRequest('log:writeFromRenderer', entry).catch(() => undefined)
}

export const logRendererError = (message: string, context?: unknown): void => log('error', message, context)
export const logRendererWarn = (message: string, context?: unknown): void => log('warn', message, context)
export const logRendererInfo = (message: string, context?: unknown): void => log('info', message, context)

/** What the cloud clients add to their errors. */
const ERROR_FIELDS = ['httpStatus', 'businessStatus', 'url', 'handled'] as const

/** Errors lose their fields on the way through the bridge, so they travel as records. */
function serialize(value: unknown, parents: unknown[] = []): unknown {
  if (value instanceof Error) return serializeError(value)
  if (value instanceof DOMException) return { name: value.name, message: value.message, code: value.code }
  if (typeof value !== 'object' || value === null) return value
  if (parents.includes(value)) return '[object Object]' // it contains itself
  const inside = [...parents, value]
  if (Array.isArray(value)) return value.map(entry => serialize(entry, inside))
  try {
    return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, serialize(entry, inside)]))
  } catch {
    return '[object Object]' // a getter that throws
  }
}

function serializeError(error: Error): Record<string, unknown> {
  const fields = error as unknown as Record<string, unknown>
  const { rawMessage } = fields
  const raw = typeof rawMessage === 'string' && rawMessage.trim() ? rawMessage : undefined
  const record: Record<string, unknown> = {
    name: error.name,
    message: raw ?? error.message,
    stack: error.stack,
  }
  if (raw !== undefined && error.message && error.message !== raw) record.displayMessage = error.message
  for (const field of ERROR_FIELDS) if (fields[field] !== undefined) record[field] = fields[field]
  return record
}
