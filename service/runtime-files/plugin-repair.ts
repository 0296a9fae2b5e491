import { BUILTIN_CHANNEL_IDS } from '#contract/messaging-channels'
import { listConfiguredChannelsFromConfig } from './configured-channels'
import type { OpenClawConfig } from './openclaw-config'
import { FEISHU_PLUGIN_ID_CANDIDATES, type BundledPlugins, type InstalledPlugins } from './plugins'
import { findObject, isJsonObject, listOf, objectAt, type JsonObject } from '../core/json-object'

/** Ids in older lists that no longer name a plugin: the runtime has it built in, or it was given up. */
const NO_PLUGINS_ANY_MORE = ['browser', 'qwen-portal-auth', 'minimax-portal-auth', 'modelstudio']

/** Brings the lists of plugins in line with what is installed and configured. */
export async function repairPlugins(
  config: OpenClawConfig,
  plugins: JsonObject,
  installed: InstalledPlugins,
): Promise<void> {
  const entries = objectAt(plugins, 'entries')
  let allow = listOf(plugins.allow).filter(id => !NO_PLUGINS_ANY_MORE.includes(id as string))
  for (const id of ['browser', 'qwen-portal-auth', 'minimax-portal-auth', 'qqbot', 'openclaw-qqbot']) {
    delete entries[id]
  }
  delete findObject(config, 'models', 'providers')?.['qwen-portal']
  delete findObject(config, 'auth', 'profiles')?.['qwen-portal']
  // This entry is also the switch of WhatsApp's channel, so it stays when it says "off".
  if (findObject(entries, 'whatsapp')?.enabled !== false) delete entries.whatsapp

  allow = renameWeCom(allow, entries)
  allow = keepOneFeishu(allow, entries, installed.feishuPluginId)
  plugins.allow = await completeAllowList(config, allow, installed.bundled)
  removeEmptyLists(config, plugins)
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

function keepOneFeishu(allow: unknown[], entries: JsonObject, installedId: string | undefined): unknown[] {
  const candidates = FEISHU_PLUGIN_ID_CANDIDATES
  const id =
    installedId ??
    candidates.find(candidate => allow.includes(candidate)) ??
    candidates.find(candidate => Object.hasOwn(entries, candidate)) ??
    candidates[0]

  const former = [...candidates, 'feishu'].map(name => findObject(entries, name)).find(Boolean)
  entries[id] = { ...former, enabled: true, ...findObject(entries, id) }
  for (const candidate of candidates) if (candidate !== id) delete entries[candidate]
  // Two plugins for one channel would answer twice.
  if (id !== 'feishu' && isJsonObject(entries.feishu)) entries.feishu.enabled = false
  return [...allow.filter(name => !isFeishu(name)), id]
}

const isFeishu = (id: unknown) => ['feishu', ...FEISHU_PLUGIN_ID_CANDIDATES].includes(id as string)

/**
 * As soon as the list names one plugin, the runtime loads only what it names: then the configured channels and
 * the runtime's standard plugins have to be there too.
 */
export async function completeAllowList(
  config: OpenClawConfig,
  allow: unknown[],
  { all, enabledByDefault }: BundledPlugins,
): Promise<unknown[]> {
  const isImplied = (id: unknown) =>
    [...BUILTIN_CHANNEL_IDS, ...enabledByDefault].includes(id as string) ||
    (isFeishu(id) && all.has(id as string))
  const chosen = allow.filter(id => !isImplied(id))
  if (chosen.length === 0) return []
  const channels = await listConfiguredChannelsFromConfig(config)
  const builtIn = channels.filter(id => BUILTIN_CHANNEL_IDS.includes(id))
  return [...new Set([...chosen, ...builtIn, ...enabledByDefault])]
}

function removeEmptyLists(config: OpenClawConfig, plugins: JsonObject): void {
  if (Array.isArray(plugins.allow) && plugins.allow.length === 0) delete plugins.allow
  if (isJsonObject(plugins.entries) && Object.keys(plugins.entries).length === 0) delete plugins.entries
  const keys = Object.keys(plugins)
  if (keys.length === 0 || (keys.length === 1 && plugins.enabled === true)) delete config.plugins
}
