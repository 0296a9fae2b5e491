import { syncProxyConfigToOpenClaw } from '../agents-channels/openclaw-proxy'
import { WhatsAppLoginManager } from '../agents-channels/whatsapp-login'
import { HostEventBus } from '../core/event-bus'
import { applyProxySettings } from '../core/proxy'
import { createSettingsChanges } from '../desktop/settings-changes'
import { AppUpdater } from '../desktop/update/app-updater'
import { GatewayManager } from '../gateway/manager'
import { OAuthManager } from '../provider-sign-in/oauth-manager'
import { loadProviderEnv } from '../providers/provider-environment'
import { createProviderService } from '../providers/provider-service'
import type { Services } from '../services'
import { ClawHubService } from '../skills/clawhub'
import { LAUNCH_STEPS } from './launch-steps'
import { getMainWindow } from './main-window'

/** Makes everything that lives as long as the process. Nothing runs yet. */
export function createServices(): Services {
  const gatewayManager = new GatewayManager(LAUNCH_STEPS, loadProviderEnv)
  return {
    settingsChanges: createSettingsChanges([
      settings => syncProxyConfigToOpenClaw(settings, { preserveExistingWhenDisabled: false }),
      applyProxySettings,
      async () => {
        if (gatewayManager.getStatus().state === 'running') await gatewayManager.restart()
      },
    ]),
    appUpdater: new AppUpdater(),
    gatewayManager,
    providerService: createProviderService(gatewayManager),
    clawHubService: new ClawHubService(),
    browserOAuthManager: new OAuthManager(),
    deviceOAuthManager: new OAuthManager(),
    whatsAppLoginManager: new WhatsAppLoginManager(),
    eventBus: new HostEventBus(),
    getMainWindow,
  }
}
