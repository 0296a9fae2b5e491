import { isDeepStrictEqual } from 'node:util'
import { findObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { getAllSettings } from '../core/settings'
import { editOpenClawConfig } from '../runtime-files/openclaw-config'
import { bindToItsAgent } from './agents'
import { DEFAULT_ACCOUNT_ID, takeSection } from './channel-accounts'
import { deleteChannelConfig, setChannelEnabled, storeChannelAccount } from './channel-config'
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
  const plugin = await ensureChannelPluginInstalled(channelType)
  if (!plugin.installed) return { success: false, error: plugin.warning }
  if (!(await storeAccount(channelType, fields, accountId))) return { success: true, noChange: true }
  scheduleGatewayChannelSaveRefresh(gateway, channelType, `channel:saveConfig (${channelType})`)
  return { success: true }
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
    return !isDeepStrictEqual(config, before)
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
