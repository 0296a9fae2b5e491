import { lookUpChannel } from '#contract/messaging-channels'
import { findObject, listOf, objectAt } from '../core/json-object'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { openPlugins, resolveInstalledFeishuPluginId } from '../runtime-files/plugins'
import { CHANNEL_FACTS } from './channel-facts'

/** Lets the runtime load the plugin that a channel needs. */
export async function ensurePluginAllowlist(config: OpenClawConfig, channelType: string): Promise<void> {
  const ids = lookUpChannel(CHANNEL_FACTS, channelType)?.pluginIds
  if (!ids) return
  const installedId = channelType === 'feishu' ? await resolveInstalledFeishuPluginId() : undefined
  const id = installedId ?? ids[0]
  const plugins = openPlugins(config)
  const allow = listOf(plugins.allow)
  const isOff = plugins.enabled === false || findObject(plugins, 'entries', id)?.enabled === false
  if (allow.includes(id) && !isOff) return

  plugins.enabled = true
  plugins.allow = [...allow.filter(name => name !== id && !ids.includes(name as string)), id]
  // DingTalk's plugin is loaded without an entry. An existing entry may switch it off, and is corrected.
  if (channelType === 'dingtalk' && !findObject(plugins, 'entries', id)) return
  const entries = objectAt(plugins, 'entries')
  for (const name of ids) if (name !== id) delete entries[name]
  objectAt(entries, id).enabled = true
}
