import { removeFoldersOfDeletedAgents } from '../agents-channels/agents'
import { repairChannels } from '../agents-channels/channel-repair'
import { syncProxyConfigToOpenClaw } from '../agents-channels/openclaw-proxy'
import {
  ensureConfiguredPluginsUpgraded,
  pruneRedundantQqbotExtensionMirror,
} from '../agents-channels/plugin-install'
import { prepareTalkTakeover } from '../chat-sessions/talk-takeover'
import { logger } from '../core/logger'
import type { LaunchStep } from '../gateway/manager'
import { equipMailSkill, offerMailSkill } from '../mail-assistant/equip-mail-skill'
import { sanitizeOpenClawConfig } from '../runtime-files/config-repair'
import { syncAllProviderAuthToRuntime } from '../providers/provider-runtime-sync'
import {
  keepOldTalks,
  syncBrowserConfigToOpenClaw,
  syncGatewayTokenToConfig,
  syncSessionIdleMinutesToOpenClaw,
} from '../runtime-files/launch-defaults'

/** Changes to the agent runtime's files that are made before each launch of the gateway, in this order. */
export const LAUNCH_STEPS: LaunchStep[] = [
  // This step may not fail: without the user's proxy the runtime would connect to Telegram directly.
  settings => syncProxyConfigToOpenClaw(settings),
  optional('Failed to sanitize openclaw.json:', sanitizeOpenClawConfig),
  optional('[plugin] Failed to remove redundant qqbot extension mirror:', pruneRedundantQqbotExtensionMirror),
  optional('Failed to auto-upgrade plugins:', ensureConfiguredPluginsUpgraded),
  // The upgraded plugins say which fields they take.
  optional('Failed to repair the sections of channels:', repairChannels),
  optional('Failed to sync gateway token to openclaw.json:', ({ gatewayToken }) =>
    syncGatewayTokenToConfig(gatewayToken),
  ),
  optional('Failed to sync browser config to openclaw.json:', syncBrowserConfigToOpenClaw),
  optional('Failed to sync session idle minutes to openclaw.json:', syncSessionIdleMinutesToOpenClaw),
  optional('Failed to have the runtime keep old talks:', keepOldTalks),
  // Without it, the gateway has the keys of its last launch.
  optional('Failed to give the runtime the keys of all accounts:', syncAllProviderAuthToRuntime),
  // It may have been updated since the last launch.
  optional('Failed to equip the mail skill:', () => equipMailSkill()),
  optional('Failed to offer the mail skill to agents:', offerMailSkill),
  optional('Failed to delete the folders of deleted agents:', removeFoldersOfDeletedAgents),
  optional('Failed to prepare the talks of an earlier runtime:', prepareTalkTakeover),
]

/** A step whose failure is only logged, because the gateway can start without it. */
function optional(failure: string, step: LaunchStep): LaunchStep {
  return async settings => {
    try {
      await step(settings)
    } catch (error) {
      logger.warn(failure, error)
    }
  }
}
