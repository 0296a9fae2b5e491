import { isDeepStrictEqual } from 'node:util'
import { BUILTIN_CHANNEL_IDS } from '#contract/messaging-channels'
import { listConfiguredChannelsFromConfig } from './configured-channels'
import type { OpenClawConfig } from './openclaw-config'
import {
  FEISHU_PLUGIN_ID_CANDIDATES,
  openPlugins,
  OWN_CHANNELS,
  OWN_FEISHU_PLUGIN,
  type BundledPlugins,
  type InstalledPlugins,
} from './plugins'
import { findObject, isJsonObject, listOf, objectAt, type JsonObject } from '../core/json-object'

/** Ids in older lists that no longer name a plugin: the runtime has it built in, or it was given up. */
const NO_PLUGINS_ANY_MORE = ['browser', 'qwen-portal-auth', 'minimax-portal-auth', 'modelstudio']

/** QQ's plugin doesn't bear the channel's name, as the runtime's other ones do. */
const QQ_PLUGIN = 'openclaw-qqbot'

/** Brings the lists of plugins in line with what is installed and configured. */
export async function repairPlugins(config: OpenClawConfig, installed: InstalledPlugins): Promise<void> {
  const { bundled, feishuPluginId } = installed
  const configured = await listConfiguredChannelsFromConfig(config)
  const fetched = listFetchedChannels(bundled)
  if (!isJsonObject(config.plugins) && !fetched.some(one => configured.includes(one))) return

  const plugins = openPlugins(config)
  const entries = objectAt(plugins, 'entries')
  let allow = listOf(plugins.allow).filter(id => !NO_PLUGINS_ANY_MORE.includes(id as string))
  for (const id of ['browser', 'qwen-portal-auth', 'minimax-portal-auth']) delete entries[id]
  delete findObject(config, 'models', 'providers')?.['qwen-portal']
  delete findObject(config, 'auth', 'profiles')?.['qwen-portal']
  if (bundled.channels.has('qqbot')) for (const id of ['qqbot', QQ_PLUGIN]) delete entries[id]
  // This entry is also the switch of WhatsApp's channel, so it stays when it says "off".
  const isWhatsAppOff = findObject(entries, 'whatsapp')?.enabled === false
  if (bundled.channels.has('whatsapp') && !isWhatsAppOff) delete entries.whatsapp

  allow = renameWeCom(allow, entries)
  const useFeishu = feishuPluginId === OWN_FEISHU_PLUGIN ? useOwnFeishu : useOurFeishu
  allow = useFeishu(allow, entries, feishuPluginId)
  for (const channelType of fetched) switchFetchedPlugin(entries, channelType, configured)
  // The runtime refuses a section for QQ as long as nothing names its plugin.
  if (Object.hasOwn(entries, QQ_PLUGIN) && !allow.includes(QQ_PLUGIN)) allow.push(QQ_PLUGIN)
  plugins.allow = await completeAllowList(config, allow, installed)
  removeEmptyLists(config, plugins)
}

/** The channels whose plugins the runtime fetches when it starts. */
function listFetchedChannels({ channels }: BundledPlugins): string[] {
  return OWN_CHANNELS.filter(channelType => !channels.has(channelType))
}

/**
 * A fetched plugin runs only if an entry switches it on. Without its channel the entry goes: the runtime would fetch the
 * plugin for nothing, and wait for the internet at each start.
 */
function switchFetchedPlugin(entries: JsonObject, channelType: string, configured: string[]): void {
  const id = channelType === 'qqbot' ? QQ_PLUGIN : channelType
  if (configured.includes(channelType)) objectAt(entries, id).enabled ??= true
  else if (isDeepStrictEqual(entries[id], { enabled: true })) delete entries[id]
}

function renameWeCom(allow: unknown[], entries: JsonObject): unknown[] {
  const former = 'wecom-openclaw-plugin'
  if (Object.hasOwn(entries, former)) {
    entries.wecom ??= entries[former]
    delete entries[former]
  }
  if (allow.includes('wecom')) return allow.filter(id => id !== former)
  return allow.map(id => (id === former ? 'wecom' : id))
}

/** Two plugins for one channel would answer twice, so the runtime's own is switched off. */
function useOurFeishu(allow: unknown[], entries: JsonObject, id: string): unknown[] {
  const former = FEISHU_PLUGIN_IDS.map(name => findObject(entries, name)).find(Boolean)
  entries[id] = { ...former, enabled: true, ...findObject(entries, id) }
  for (const name of FEISHU_PLUGIN_ID_CANDIDATES) if (name !== id) delete entries[name]
  if (isJsonObject(entries.feishu)) entries.feishu.enabled = false
  return [...allow.filter(name => !isFeishu(name)), id]
}

/** The runtime's own plugin is on where the application's was. */
function useOwnFeishu(allow: unknown[], entries: JsonObject): unknown[] {
  const ours = FEISHU_PLUGIN_ID_CANDIDATES.map(name => findObject(entries, name)).find(Boolean)
  if (ours) objectAt(entries, OWN_FEISHU_PLUGIN).enabled = ours.enabled !== false
  for (const name of FEISHU_PLUGIN_ID_CANDIDATES) delete entries[name]
  return allow.filter(name => !isFeishu(name))
}

const FEISHU_PLUGIN_IDS = [...FEISHU_PLUGIN_ID_CANDIDATES, OWN_FEISHU_PLUGIN]
const isFeishu = (id: unknown) => FEISHU_PLUGIN_IDS.includes(id as string)

/**
 * As soon as the list names one plugin, the runtime loads only what it names: then the configured channels and
 * the runtime's standard plugins have to be there too.
 */
export async function completeAllowList(
  config: OpenClawConfig,
  allow: unknown[],
  { bundled: { enabledByDefault }, feishuPluginId }: InstalledPlugins,
): Promise<unknown[]> {
  const implied = [...OWN_CHANNELS, ...enabledByDefault]
  const chosen = allow.filter(id => !implied.includes(id as string))
  if (chosen.length === 0) return []
  const channels = await listConfiguredChannelsFromConfig(config)
  const own = channels.filter(id => BUILTIN_CHANNEL_IDS.includes(id) || id === feishuPluginId)
  return [...new Set([...chosen, ...own, ...enabledByDefault])]
}

function removeEmptyLists(config: OpenClawConfig, plugins: JsonObject): void {
  if (Array.isArray(plugins.allow) && plugins.allow.length === 0) delete plugins.allow
  if (isJsonObject(plugins.entries) && Object.keys(plugins.entries).length === 0) delete plugins.entries
  const keys = Object.keys(plugins)
  if (keys.length === 0 || (keys.length === 1 && plugins.enabled === true)) delete config.plugins
}
