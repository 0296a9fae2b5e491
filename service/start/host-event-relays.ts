import type { whatsAppLoginManager } from '../agents-channels/whatsapp-login'
import type { GatewayManager } from '../gateway/manager'
import type { OAuthManager } from '../provider-sign-in/oauth-manager'
import type { HostEventBus } from '../core/event-bus'

export function relayGatewayEvents(gateway: GatewayManager, bus: HostEventBus): void {
  gateway.on('status', status => bus.emit('gateway:status', status))
  gateway.on('error', error => bus.emit('gateway:error', { message: error.message }))
  gateway.on('notification', notification => bus.emit('gateway:notification', notification))
  gateway.on('chat:message', message => bus.emit('gateway:chat-message', message))
  gateway.on('channel:status', status => bus.emit('gateway:channel-status', status))
  gateway.on('exit', code => bus.emit('gateway:exit', { code }))
}

export function relaySignInEvents(manager: OAuthManager, bus: HostEventBus): void {
  manager.on('oauth:code', code => bus.emit('oauth:code', code))
  manager.on('oauth:start', start => bus.emit('oauth:start', start))
  manager.on('oauth:success', account => bus.emit('oauth:success', { ...account, success: true }))
  manager.on('oauth:error', failure => bus.emit('oauth:error', failure))
}

export function relayWhatsAppEvents(manager: typeof whatsAppLoginManager, bus: HostEventBus): void {
  manager.on('qr', code => bus.emit('channel:whatsapp-qr', code))
  manager.on('success', account => bus.emit('channel:whatsapp-success', account))
  manager.on('error', message => bus.emit('channel:whatsapp-error', message))
}
