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

/** What lives as long as the process. The start makes it whole before the first request is answered. */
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
  /** Listens as soon as all the others are there. */
  hostApiServer?: Server
  /** The main window as it is now: null after its closing. */
  getMainWindow: () => BrowserWindow | null
}
