import { syncProxyConfigToOpenClaw } from '../agents-channels/openclaw-proxy'
import {
  ensureConfiguredPluginsUpgraded,
  pruneRedundantQqbotExtensionMirror,
} from '../agents-channels/plugin-install'
import { logger } from '../core/logger'
import type { LaunchStep } from '../gateway/manager'
import { sanitizeOpenClawConfig } from '../runtime-files/config-repair'
import {
  syncBrowserConfigToOpenClaw,
  syncGatewayTokenToConfig,
  syncSessionIdleMinutesToOpenClaw,
} from '../runtime-files/launch-defaults'

/** What the runtime's configuration needs before each launch of the gateway, in this order. */
export const LAUNCH_STEPS: LaunchStep[] = [
  // Without its proxy Telegram would be reached in a way that the user has ruled out.
  settings => syncProxyConfigToOpenClaw(settings),
  optional('Failed to sanitize openclaw.json:', sanitizeOpenClawConfig),
  optional('[plugin] Failed to remove redundant qqbot extension mirror:', pruneRedundantQqbotExtensionMirror),
  optional('Failed to auto-upgrade plugins:', ensureConfiguredPluginsUpgraded),
  optional('Failed to sync gateway token to openclaw.json:', ({ gatewayToken }) =>
    syncGatewayTokenToConfig(gatewayToken),
  ),
  optional('Failed to sync browser config to openclaw.json:', syncBrowserConfigToOpenClaw),
  optional('Failed to sync session idle minutes to openclaw.json:', syncSessionIdleMinutesToOpenClaw),
]

/** The gateway starts without it, too. */
function optional(failure: string, step: LaunchStep): LaunchStep {
  return async settings => {
    try {
      await step(settings)
    } catch (error) {
      logger.warn(failure, error)
    }
  }
}
