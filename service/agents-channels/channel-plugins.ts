import { lookUpChannel } from '#contract/messaging-channels'
import { findObject, listOf, objectAt } from '../core/json-object'
import { listConfiguredChannelsFromConfig } from '../runtime-files/configured-channels'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { completeAllowList } from '../runtime-files/plugin-repair'
import { findInstalledPlugins, openPlugins, OWN_CHANNELS, OWN_FEISHU_PLUGIN } from '../runtime-files/plugins'
import { CHANNEL_FACTS } from './channel-facts'

/** Lets the runtime load a channel: the application's plugin for it, or the runtime's own. */
export async function ensurePluginAllowlist(config: OpenClawConfig, channelType: string): Promise<void> {
  const ids = lookUpChannel(CHANNEL_FACTS, channelType)?.pluginIds
  const installed = await findInstalledPlugins()
  const id = channelType === 'feishu' ? installed.feishuPluginId : ids?.[0]
  if (!ids || !id || id === OWN_FEISHU_PLUGIN) return allowOwnChannel(config, channelType)
  const plugins = openPlugins(config)
  const allow = listOf(plugins.allow)
  const isOff = plugins.enabled === false || findObject(plugins, 'entries', id)?.enabled === false
  if (allow.includes(id) && !isOff) return

  plugins.enabled = true
  const others = allow.filter(name => name !== id && !ids.includes(name as string))
  // The runtime obeys the list at once. The next launch, which would complete it, may be put off for minutes.
  plugins.allow = await completeAllowList(config, [...others, id], installed)
  // DingTalk's plugin is loaded without an entry. An existing entry may switch it off, and is corrected.
  if (channelType === 'dingtalk' && !findObject(plugins, 'entries', id)) return
  const entries = objectAt(plugins, 'entries')
  for (const name of ids) if (name !== id) delete entries[name]
  objectAt(entries, id).enabled = true
}

/** Only a list that names something shuts out what it doesn't name, so none is begun. */
async function allowOwnChannel(config: OpenClawConfig, channelType: string): Promise<void> {
  const plugins = findObject(config, 'plugins')
  const feishu = findObject(plugins, 'entries', OWN_FEISHU_PLUGIN)
  if (channelType === 'feishu' && feishu) feishu.enabled = true
  const allow = listOf(plugins?.allow)
  if (!plugins || allow.length === 0 || allow.includes(channelType)) return
  // A launch takes channels that are switched off out of the list. Saving one again is to change nothing.
  const isConfigured = (await listConfiguredChannelsFromConfig(config)).includes(channelType)
  if (isConfigured && OWN_CHANNELS.includes(channelType)) plugins.allow = [...allow, channelType]
}
