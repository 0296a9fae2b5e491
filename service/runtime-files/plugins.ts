import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { BUILTIN_CHANNEL_IDS } from '#contract/messaging-channels'
import { getOpenClawConfigDir, getOpenClawResolvedDir } from './folders'
import type { OpenClawConfig } from './openclaw-config'
import { readJsonFile } from '../core/json-file'
import { findObject, listOf, objectAt, type JsonObject } from '../core/json-object'

/** The application's Feishu plugin has had several names. The first is the present one. */
export const FEISHU_PLUGIN_ID_CANDIDATES: [string, string] = ['openclaw-lark', 'feishu-openclaw-plugin']
/** The runtime's own Feishu plugin, which bears the channel's name. */
export const OWN_FEISHU_PLUGIN = 'feishu'
/** The channels that the runtime connects without the application's help: built in, or by a plugin that it fetches. */
export const OWN_CHANNELS: readonly string[] = [...BUILTIN_CHANNEL_IDS, OWN_FEISHU_PLUGIN]

export interface BundledPlugins {
  enabledByDefault: string[]
  /** The channels that the runtime has built in. Where it lacks one, it fetches a plugin for it when it starts. */
  channels: Set<string>
}

export interface InstalledPlugins {
  bundled: BundledPlugins
  feishuPluginId: string
}

/** Returns the settings of plugins for changing. Older documents hold a list of paths there, which becomes `load`. */
export function openPlugins(config: OpenClawConfig): JsonObject {
  if (Array.isArray(config.plugins)) config.plugins = { load: config.plugins }
  return objectAt(config, 'plugins')
}

/** What an installed plugin takes as the section of its channel: a JSON schema, where the plugin has one. */
export async function readChannelSchema(
  pluginFolder: string,
  channelType: string,
): Promise<JsonObject | undefined> {
  const manifest = await readManifest(join(getOpenClawConfigDir(), 'extensions', pluginFolder))
  return findObject(manifest, 'channelConfigs', channelType, 'schema')
}

export async function findInstalledPlugins(): Promise<InstalledPlugins> {
  const bundled = await discoverBundledPlugins()
  return { bundled, feishuPluginId: await resolveFeishuPluginId(bundled) }
}

/** The plugins that are part of the runtime's package. */
export async function discoverBundledPlugins(): Promise<BundledPlugins> {
  const folder = join(getOpenClawResolvedDir(), 'dist', 'extensions')
  const names = await readdir(folder).catch(() => [])
  // Sorted, so that the configuration isn't rewritten only because the file system lists them in another order.
  names.sort((a, b) => a.localeCompare(b, 'en'))
  const manifests = await Promise.all(names.map(name => readManifest(join(folder, name))))
  const plugins: BundledPlugins = { enabledByDefault: [], channels: new Set() }
  for (const manifest of manifests) {
    if (typeof manifest?.id !== 'string') continue
    if (manifest.enabledByDefault === true) plugins.enabledByDefault.push(manifest.id)
    for (const channelType of listOf(manifest.channels)) plugins.channels.add(String(channelType))
  }
  return plugins
}

/**
 * The plugin that connects Feishu: the application's where it is installed, otherwise the runtime's own. A runtime that
 * fetches its own can't load the application's.
 */
async function resolveFeishuPluginId({ channels }: BundledPlugins): Promise<string> {
  for (const name of channels.has(OWN_FEISHU_PLUGIN) ? FEISHU_PLUGIN_ID_CANDIDATES : []) {
    const manifest = await readManifest(join(getOpenClawConfigDir(), 'extensions', name))
    if (typeof manifest?.id === 'string' && manifest.id.trim()) return manifest.id.trim()
  }
  return OWN_FEISHU_PLUGIN
}

const readManifest = (pluginFolder: string) => readJsonFile(join(pluginFolder, 'openclaw.plugin.json'))
