import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { getOpenClawConfigDir, getOpenClawResolvedDir } from './folders'
import type { OpenClawConfig } from './openclaw-config'
import { readJsonFile } from '../core/json-file'
import { findObject, objectAt, type JsonObject } from '../core/json-object'

/** The Feishu plugin has had several names. The first is the present one. */
export const FEISHU_PLUGIN_ID_CANDIDATES: [string, string] = ['openclaw-lark', 'feishu-openclaw-plugin']

export interface BundledPlugins {
  all: Set<string>
  enabledByDefault: string[]
}

export interface InstalledPlugins {
  bundled: BundledPlugins
  feishuPluginId: string | undefined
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

/** The plugins that are part of the runtime's package. */
export async function discoverBundledPlugins(): Promise<BundledPlugins> {
  const folder = join(getOpenClawResolvedDir(), 'dist', 'extensions')
  const names = await readdir(folder).catch(() => [])
  // Sorted, so that the configuration isn't rewritten only because the file system lists them in another order.
  names.sort((a, b) => a.localeCompare(b, 'en'))
  const manifests = await Promise.all(names.map(name => readManifest(join(folder, name))))
  const plugins: BundledPlugins = { all: new Set(), enabledByDefault: [] }
  for (const manifest of manifests) {
    if (typeof manifest?.id !== 'string') continue
    plugins.all.add(manifest.id)
    if (manifest.enabledByDefault === true) plugins.enabledByDefault.push(manifest.id)
  }
  return plugins
}

/** The id of the installed Feishu plugin; undefined when none is installed. */
export async function resolveInstalledFeishuPluginId(): Promise<string | undefined> {
  for (const name of FEISHU_PLUGIN_ID_CANDIDATES) {
    const manifest = await readManifest(join(getOpenClawConfigDir(), 'extensions', name))
    if (typeof manifest?.id === 'string' && manifest.id.trim()) return manifest.id.trim()
  }
  return undefined
}

const readManifest = (pluginFolder: string) => readJsonFile(join(pluginFolder, 'openclaw.plugin.json'))
