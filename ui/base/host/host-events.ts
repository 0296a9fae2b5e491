/*
 * Delivers events of the service process to code in the page by one of two routes. An event with a
 * mapped channel travels over the bridge if the page has one. Otherwise a developer switch decides
 * between a shared EventSource and a mere warning with no delivery. On each route the caller gets
 * back a function that ends its own subscription.
 */
import type { EventChannel } from '#contract/channels'
import { HOST_API_ORIGIN } from './host-api'
import { isFlagOn } from './ui-flags'

/** Events of the service process, and the channels of the bridge on which they reach the page. */
const PUSH_EVENT = {
  'gateway:status': 'gateway:status-changed',
  'gateway:error': 'gateway:error',
  'gateway:notification': 'gateway:notification',
  'gateway:chat-message': 'gateway:chat-message',
  'gateway:channel-status': 'gateway:channel-status',
  'gateway:exit': 'gateway:exit',
  'oauth:code': 'oauth:code',
  'oauth:success': 'oauth:success',
  'oauth:error': 'oauth:error',
  'channel:whatsapp-qr': 'channel:whatsapp-qr',
  'channel:whatsapp-scanned': 'channel:whatsapp-scanned',
  'channel:whatsapp-success': 'channel:whatsapp-success',
  'channel:whatsapp-error': 'channel:whatsapp-error',
} as const satisfies Record<string, EventChannel>

export const HOST_EVENT_IPC_CHANNELS: Readonly<Record<string, EventChannel>> = PUSH_EVENT

export const createHostEventSource = (path = '/api/events'): EventSource =>
  new EventSource(HOST_API_ORIGIN + path)

let sharedSource: EventSource | undefined

/** Listens to an event of the service process. The returned function stops listening. */
export function subscribeHostEvent<T = unknown>(event: string, callback: (value: T) => void): () => void {
  const channel = HOST_EVENT_IPC_CHANNELS[event]
  const ipc = (window as Partial<Window>).bridge?.ipc
  if (channel && ipc) {
    let unsubscribe: (() => void) | undefined = ipc.on(channel, (...args: unknown[]) =>
      callback(args[0] as T),
    )
    // Clearing the reference makes a second call do nothing.
    return () => {
      unsubscribe?.()
      unsubscribe = undefined
    }
  }
  if (!isFlagOn('pendrix:allow-sse-fallback')) {
    console.warn(`[host-events] no IPC mapping for event "${event}", SSE fallback disabled`)
    // Callers can call the result as usual, though nothing was subscribed.
    return () => undefined
  }
  // The first subscriber on this route opens the connection; later ones add their listeners to it.
  const source = (sharedSource ??= createHostEventSource())
  const listener = (message: MessageEvent<string>) => {
    let value: T
    try {
      value = JSON.parse(message.data) as T
    } catch {
      return // not JSON, so not one of our events
    }
    // Stays outside the try, so that an error thrown by the callback isn't swallowed as bad JSON.
    callback(value)
  }
  source.addEventListener(event, listener)
  return () => source.removeEventListener(event, listener)
}
