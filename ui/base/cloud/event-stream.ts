import { mapCloudUrl } from './cloud-address'
import { getHostApiOrigin } from '../host/host-api'
import {
  asReply,
  HttpApiError,
  isHttpApiError,
  replyError,
  reportRequestError,
  SESSION_EXPIRED_CODE,
  statusError,
  toHttpApiError,
  unknownErrorText,
} from './http-api-error'
import { cloudJsonHeaders } from './cloud-json'

export interface EventMessage {
  event?: string
  id?: string
  /** The message's data lines, joined with line feeds. */
  data: string
}

interface CloudEventStreamOptions<T> {
  path: string
  /** Added to those that every request has. */
  headers?: Record<string, string>
  signal?: AbortSignal
  /** The server has begun to answer. */
  onOpen?: () => void
  parseData: (data: string) => T
  onPayload: (payload: T) => void
  onRawMessage?: (message: EventMessage) => void
  onError?: (error: unknown) => void
  /** The server has ended the stream. */
  onClose?: () => void
}

export interface CloudEventStream {
  abort: () => void
  /** Resolves after the stream's end or an abort, rejects with its failure. */
  finished: Promise<void>
}

/** Listens to an event stream of the cloud. A stream that breaks off isn't opened again: that is up to the caller. */
export function openCloudEventStream<T>(options: CloudEventStreamOptions<T>): CloudEventStream {
  const own = new AbortController()
  const signal = options.signal ? AbortSignal.any([options.signal, own.signal]) : own.signal
  const finished = read(options, signal).catch((error: unknown) => {
    if (signal.aborted) return
    options.onError?.(error)
    throw error
  })
  // A caller that only uses `onError` must not cause an unhandled rejection.
  finished.catch(() => undefined)
  return { abort: () => own.abort(), finished }
}

async function read<T>(options: CloudEventStreamOptions<T>, signal: AbortSignal): Promise<void> {
  const headers = cloudJsonHeaders()
  try {
    const body = await open(options.path, { ...options.headers, ...headers }, signal)
    options.onOpen?.()
    for await (const message of readMessages(body, signal)) {
      options.onRawMessage?.(message)
      if (message.data.trim()) options.onPayload(options.parseData(message.data))
    }
    options.onClose?.()
  } catch (error) {
    const expired = isHttpApiError(error) && error.bizCode === SESSION_EXPIRED_CODE
    throw expired ? reportRequestError(error, headers.access_token, {}) : error
  }
}

/** The service process passes the stream on, always under status 200: the cloud's own status is in a header. */
async function open(
  path: string,
  headers: Record<string, string>,
  signal: AbortSignal,
): Promise<ReadableStream<Uint8Array>> {
  const url = mapCloudUrl(path)
  const response = await fetch(`${getHostApiOrigin()}/api/http-stream-proxy`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Accept: 'text/event-stream' },
    body: JSON.stringify({ url, headers: { ...headers, Accept: 'text/event-stream' } }),
    signal,
  })
  const upstreamStatus = response.headers.get('X-Upstream-Status')
  const status = Number(upstreamStatus) || response.status
  const upstreamOk = response.headers.get('X-Upstream-Ok')
  if (!response.ok || upstreamOk === '0' || status < 200 || status > 299) {
    const reply: unknown = await response.json().catch(() => ({}))
    // Without the cloud's status the service process itself has failed, most often to reach the cloud.
    const failure = upstreamStatus ? undefined : toHttpApiError(new Error(asReply(reply)?.error))
    throw isHttpApiError(failure) ? failure : statusError(status, reply)
  }
  if (!response.body) throw new HttpApiError(unknownErrorText(), { detail: 'Empty SSE body' })
  return response.body
}

/** An empty line ends a message, whichever line end the server writes. */
const MESSAGE_END = /\r?\n\r?\n/

async function* readMessages(
  body: ReadableStream<Uint8Array>,
  signal: AbortSignal,
): AsyncGenerator<EventMessage> {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  let buffer = ''
  try {
    while (true) {
      signal.throwIfAborted()
      const { done, value } = await reader.read()
      buffer += done ? decoder.decode() : decoder.decode(value, { stream: true })
      const blocks = buffer.split(MESSAGE_END)
      // The last block may continue in the next read.
      buffer = done ? '' : (blocks.pop() ?? '')
      for (const block of blocks) {
        const message = parseMessage(block)
        if (message) yield message
      }
      if (done) return
    }
  } finally {
    await reader.cancel().catch(() => undefined)
  }
}

function parseMessage(block: string): EventMessage | undefined {
  const message: Partial<EventMessage> = {}
  const data: string[] = []
  for (const line of block.trim().split(/\r?\n/)) {
    if (!line || line.startsWith(':')) continue
    const colon = line.indexOf(':')
    const name = (colon < 0 ? line : line.slice(0, colon)).trim()
    const value = colon < 0 ? '' : line.slice(colon + 1).replace(/^\s/, '')
    if (name === 'data') data.push(value)
    if (name === 'event' || name === 'id') message[name] = value
  }
  return data.length ? { ...message, data: data.join('\n') } : undefined
}

/**
 * A message's payload: the `data` of the service's usual record, or the value itself.
 * For an error code, `soften` may give a result that is returned in place of the failure.
 */
export function parseStreamPayload<T>(
  text: string,
  soften: (code: number, reply: Record<string, unknown>) => T | undefined = () => undefined,
): T {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch (cause) {
    throw new HttpApiError(unknownErrorText(), { cause })
  }
  const reply = asReply(value)
  if (reply?.code === undefined) return value as T
  if (reply.code === 0) return reply.data as T
  const softened = soften(reply.code, reply)
  if (softened === undefined) throw replyError(reply)
  return softened
}
