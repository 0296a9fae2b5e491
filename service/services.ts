import type { BrowserWindow } from 'electron'
import type { Server } from 'node:http'
import type { WhatsAppLoginManager } from './agents-channels/whatsapp-login'
import type { HostEventBus } from './core/event-bus'
import type { SettingsChanges } from './desktop/settings-changes'
import type { AppUpdater } from './desktop/update/app-updater'
import type { GatewayManager } from './gateway/manager'
import type { OAuthManager } from './provider-sign-in/oauth-manager'
import type { ProviderService } from './providers/provider-service'
import type { ClawHubService } from './skills/clawhub'

/** The services that live as long as the process. They are complete before the first request is answered. */
export interface Services {
  settingsChanges: SettingsChanges
  appUpdater: AppUpdater
  gatewayManager: GatewayManager
  providerService: ProviderService
  clawHubService: ClawHubService
  browserOAuthManager: OAuthManager
  deviceOAuthManager: OAuthManager
  whatsAppLoginManager: WhatsAppLoginManager
  eventBus: HostEventBus
  /** The local HTTP API. It is added last, because its routes use all other services. */
  hostApiServer?: Server
  /** The main window, or null after it was closed. */
  getMainWindow: () => BrowserWindow | null
}
