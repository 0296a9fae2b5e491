import type { EventEmitter } from 'node:events'
import type { EventArgs, EventChannel } from '#contract/channels'
import type { WhatsAppLoginEvents } from '../agents-channels/whatsapp-login'
import { push } from '../core/request-channel'
import type { GatewayEvents } from '../gateway/gateway-events'
import type { OAuthEvents } from '../provider-sign-in/oauth-manager'
import type { Services } from '../services'

/**
 * An event's name and payload, for the main window's page and for the HTTP API's event streams. Either may be left out.
 */
interface Doors<Args extends unknown[]> {
  page?: { [E in EventChannel]: [name: E, payload: (...args: Args) => EventArgs<E>[0]] }[EventChannel]
  stream?: [name: string, payload: (...args: Args) => unknown]
}
type Table<Events> = { [E in keyof Events]: Events[E] extends unknown[] ? Doors<Events[E]> : never }

const same = <T>(value: T): T => value
const messageOf = ({ message }: Error) => ({ message })

const GATEWAY: Table<GatewayEvents> = {
  status: { page: ['gateway:status-changed', same], stream: ['gateway:status', same] },
  error: { page: ['gateway:error', messageOf], stream: ['gateway:error', messageOf] },
  notification: { page: ['gateway:notification', same], stream: ['gateway:notification', same] },
  'chat:message': { page: ['gateway:chat-message', same], stream: ['gateway:chat-message', same] },
  'channel:status': { page: ['gateway:channel-status', same], stream: ['gateway:channel-status', same] },
  exit: { page: ['gateway:exit', same], stream: ['gateway:exit', code => ({ code })] },
  message: { page: ['gateway:message', same] },
}

const SIGN_IN: Table<OAuthEvents> = {
  'oauth:start': { stream: ['oauth:start', same] },
  'oauth:code': { page: ['oauth:code', same], stream: ['oauth:code', same] },
  'oauth:success': {
    page: ['oauth:success', account => ({ ...account, success: true as const })],
    stream: ['oauth:success', account => ({ ...account, success: true })],
  },
  'oauth:error': { page: ['oauth:error', same], stream: ['oauth:error', same] },
}

const WHATSAPP: Table<WhatsAppLoginEvents> = {
  qr: { page: ['channel:whatsapp-qr', same], stream: ['channel:whatsapp-qr', same] },
  scanned: { page: ['channel:whatsapp-scanned', same], stream: ['channel:whatsapp-scanned', same] },
  success: { page: ['channel:whatsapp-success', same], stream: ['channel:whatsapp-success', same] },
  error: { page: ['channel:whatsapp-error', same], stream: ['channel:whatsapp-error', same] },
}

/** Passes the services' events on to the main window and to every open event stream. */
export function relayHostEvents(services: Services): void {
  relay(services.gatewayManager, GATEWAY, services)
  relay(services.browserOAuthManager, SIGN_IN, services)
  relay(services.deviceOAuthManager, SIGN_IN, services)
  relay(services.whatsAppLoginManager, WHATSAPP, services)
}

function relay<Events extends Record<keyof Events, unknown[]>>(
  source: EventEmitter<Events>,
  table: Table<Events>,
  { eventBus, getMainWindow }: Services,
): void {
  for (const [event, { page, stream }] of Object.entries(table) as [string, Doors<unknown[]>][]) {
    ;(source as EventEmitter).on(event, (...args: unknown[]) => {
      if (page) push(getMainWindow(), page[0], page[1](...args) as never)
      if (stream) eventBus.emit(stream[0], stream[1](...args))
    })
  }
}
