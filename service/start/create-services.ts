import { connectPairedPhone } from '../agents-channels/channels'
import { syncProxyConfigToOpenClaw } from '../agents-channels/openclaw-proxy'
import { WhatsAppLoginManager } from '../agents-channels/whatsapp-login'
import { HostEventBus } from '../core/event-bus'
import { applyProxySettings } from '../core/proxy'
import { createSettingsChanges } from '../desktop/settings-changes'
import { AppUpdater } from '../desktop/update/app-updater'
import { GatewayManager } from '../gateway/manager'
import { equipMailSkill } from '../mail-assistant/equip-mail-skill'
import { BROWSER_SIGN_INS } from '../provider-sign-in/browser-sign-ins'
import { DEVICE_SIGN_INS } from '../provider-sign-in/device-sign-ins'
import { OAuthManager } from '../provider-sign-in/oauth-manager'
import { loadProviderEnv } from '../providers/provider-environment'
import { createProviderService } from '../providers/provider-service'
import type { Services } from '../services'
import { ClawHubService } from '../skills/clawhub'
import { LAUNCH_STEPS } from './launch-steps'
import { getMainWindow } from './main-window'

/** By then the runtime has taken in the new sign-in and settled. */
const RESTART_AFTER_SIGN_IN_MS = 8000

/** Creates the services that live as long as the process. None of them runs yet. */
export function createServices(): Services {
  const gatewayManager = new GatewayManager(LAUNCH_STEPS, loadProviderEnv)
  const providerService = createProviderService(gatewayManager)
  const browserOAuthManager = new OAuthManager('BrowserOAuth', BROWSER_SIGN_INS, providerService)
  const deviceOAuthManager = new OAuthManager('DeviceOAuth', DEVICE_SIGN_INS, providerService)
  for (const manager of [browserOAuthManager, deviceOAuthManager]) {
    manager.on('oauth:success', ({ provider, accountId }) =>
      gatewayManager.debouncedRestart(`${provider} OAuth success for ${accountId}`, RESTART_AFTER_SIGN_IN_MS),
    )
  }
  return {
    settingsChanges: createSettingsChanges([
      settings => syncProxyConfigToOpenClaw(settings, { isSaved: true }),
      applyProxySettings,
      async () => {
        // A gateway that is just starting was given the former proxy, so it is restarted too.
        if (!['stopped', 'error'].includes(gatewayManager.getStatus().state))
          gatewayManager.debouncedRestart('a change of the proxy settings', 0)
      },
    ]),
    appUpdater: new AppUpdater(),
    gatewayManager,
    providerService,
    clawHubService: new ClawHubService(undefined, undefined, equipMailSkill),
    browserOAuthManager,
    deviceOAuthManager,
    whatsAppLoginManager: new WhatsAppLoginManager((accountId, isNew) =>
      connectPairedPhone(gatewayManager, accountId, isNew),
    ),
    eventBus: new HostEventBus(),
    getMainWindow,
  }
}
