import { isDeepStrictEqual } from 'node:util'
import { lookUpChannel } from '#contract/messaging-channels'
import { reasonText } from '#contract/reasons'
import { findObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { getAllSettings } from '../core/settings'
import { canLoadPlugin, findConfigFault } from '../gateway/cli/runtime-check'
import { editOpenClawConfig } from '../runtime-files/openclaw-config'
import { discoverBundledPlugins } from '../runtime-files/plugins'
import { bindToItsAgent } from './agents'
import { DEFAULT_ACCOUNT_ID, takeSection } from './channel-accounts'
import { deleteChannelConfig, setChannelEnabled, storeChannelAccount } from './channel-config'
import { CHANNEL_FACTS } from './channel-facts'
import {
  scheduleGatewayChannelRestart,
  scheduleGatewayChannelSaveRefresh,
  type Gateway,
} from './gateway-refresh'
import { putTelegramProxy } from './openclaw-proxy'
import { ensureChannelPluginInstalled } from './plugin-install'

type ChannelSaved = { success: true; noChange?: true } | { success: false; error: string }

/**
 * Saves the form of an account. A new account with a name is also bound to the agent for which it was made. The gateway is
 * told only when something has changed.
 */
export async function saveChannel(
  gateway: Gateway,
  channelType: string,
  fields: JsonObject,
  accountId?: string,
): Promise<ChannelSaved> {
  logger.info('channel:saveConfig', { channelType, accountId, keys: Object.keys(fields) })
  const error = await whyPluginIsMissing(channelType)
  if (error) return { success: false, error }
  if (!(await storeAccount(channelType, fields, accountId))) return { success: true, noChange: true }
  const reason = `channel:saveConfig (${channelType})`
  const { channels } = await discoverBundledPlugins()
  // The runtime fetches the plugin of a channel that it hasn't built in, but only when it starts.
  if (channels.has(channelType)) scheduleGatewayChannelSaveRefresh(gateway, channelType, reason)
  else scheduleGatewayChannelRestart(gateway, reason)
  return { success: true }
}

/** Why a channel can't have the plugin that the application brings along for it. Undefined for one that needs none. */
async function whyPluginIsMissing(channelType: string): Promise<string | undefined> {
  const installation = await ensureChannelPluginInstalled(channelType)
  if (!installation.installed) return installation.warning
  const { plugin, pluginIds: [id] = [] } = lookUpChannel(CHANNEL_FACTS, channelType) ?? {}
  if (!id || !plugin || plugin.isReplacement || (await canLoadPlugin(id))) return undefined
  return reasonText("The agent runtime can't load the plugin {label}", { label: plugin.label })
}

/**
 * Connects a phone that has just been paired. The agent of a new account (`isNew`) answers it. The gateway is told even
 * when the configuration stays as it is, since the phone's credentials lie elsewhere.
 */
export async function connectPairedPhone(gateway: Gateway, accountId: string, isNew: boolean): Promise<void> {
  await editOpenClawConfig(async config => {
    await storeChannelAccount(config, 'whatsapp', { enabled: true }, accountId)
    if (isNew) bindToItsAgent(config, 'whatsapp', accountId)
  })
  scheduleGatewayChannelSaveRefresh(gateway, 'whatsapp', `the pairing of the account "${accountId}"`)
}

/** Returns whether the configuration has changed. */
async function storeAccount(channelType: string, fields: JsonObject, accountId?: string): Promise<boolean> {
  return editOpenClawConfig(async config => {
    const before = structuredClone(config)
    const isStored = accountId && findObject(takeSection(config, channelType)?.accounts, accountId)
    await storeChannelAccount(config, channelType, fields, accountId ?? DEFAULT_ACCOUNT_ID)
    if (accountId && !isStored) bindToItsAgent(config, channelType, accountId)
    // A running gateway takes the account up without a launch, which would bring the proxy.
    if (channelType === 'telegram') putTelegramProxy(config, await getAllSettings())
    if (isDeepStrictEqual(config, before)) return false
    const section = findObject(config.channels, channelType)
    const draft = { channels: { [channelType]: section }, plugins: config.plugins }
    const fault = await findConfigFault({ draft, place: `channels.${channelType}` })
    if (fault) throw new Error(fault)
    return true
  })
}

export async function deleteChannel(gateway: Gateway, channelType: string): Promise<void> {
  await deleteChannelConfig(channelType)
  scheduleGatewayChannelRestart(gateway, `channel:deleteConfig (${channelType})`)
}

export async function switchChannel(gateway: Gateway, channelType: string, enabled: boolean): Promise<void> {
  await setChannelEnabled(channelType, enabled)
  scheduleGatewayChannelRestart(gateway, `channel:setEnabled (${channelType}, enabled=${enabled})`)
}
