import { lookUpChannel } from '#contract/messaging-channels'
import { reasonText } from '#contract/reasons'
import { app } from 'electron'
import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { readJsonFile } from '../core/json-file'
import { findObject, listOf } from '../core/json-object'
import { logger } from '../core/logger'
import { withConfigLock } from '../runtime-files/config-mutex'
import { listConfiguredChannelsFromConfig } from '../runtime-files/configured-channels'
import { getBundledPluginsDir, getOpenClawConfigDir, getOpenClawDir } from '../runtime-files/folders'
import { readOpenClawConfigOrEmpty } from '../runtime-files/openclaw-config'
import { discoverBundledPlugins, FEISHU_PLUGIN_ID_CANDIDATES } from '../runtime-files/plugins'
import { replaceFolder } from '../runtime-files/replace-folder'
import { CHANNEL_FACTS, type ChannelPlugin } from './channel-facts'
import { fixupPluginManifest } from './plugin-ids'
import { copyPluginFromNodeModules } from './plugin-package'

type PluginInstallResult = { installed: true } | { installed: false; warning: string }

interface PluginCopy {
  folder: string
  version?: string
}

interface PluginSource extends PluginCopy {
  origin: 'bundled' | 'dev/node_modules'
}

/** Installs the plugin that a channel needs. If that fails, a warning tells the user why. */
export async function ensureChannelPluginInstalled(channelType: string): Promise<PluginInstallResult> {
  const plugin = await findPluginFor(channelType)
  // Without the lock, two saves at once would copy into the same folder.
  return plugin ? withConfigLock(() => ensurePluginInstalled(plugin)) : { installed: true }
}

async function ensurePluginInstalled(plugin: ChannelPlugin): Promise<PluginInstallResult> {
  const { label, isReplacement } = plugin
  const present = await findPlugin(targetOf(plugin))
  const source = await findSource(plugin)
  if (!source) {
    const warning = reasonText('Bundled {label} plugin mirror not found. Checked: {path}', {
      label,
      path: bundledFolderOf(plugin),
    })
    return present || isReplacement ? { installed: true } : { installed: false, warning }
  }
  if (!isOutdated(present, source)) return { installed: true }
  try {
    if (present) logger.info(`[plugin] Upgrading ${label} plugin: ${present.version} → ${source.version}`)
    await install(source, targetOf(plugin))
    logger.info(`Installed ${label} plugin from ${source.origin} mirror: ${source.folder}`)
    return { installed: true }
  } catch (error) {
    logger.warn(`[plugin] Bundled mirror install failed for ${label}`, error)
    // The installed version hasn't been touched, and works.
    if (present) return { installed: true }
    return {
      installed: false,
      warning: reasonText('Failed to install bundled {label} plugin mirror', { label }),
    }
  }
}

/** Called before the gateway starts: installs the versions of the plugins that come with the application. */
export async function ensureConfiguredPluginsUpgraded(): Promise<void> {
  for (const channelType of await listChannelsWithPlugins()) {
    const plugin = await findPluginFor(channelType)
    if (plugin) await withConfigLock(() => upgradePlugin(channelType, plugin))
  }
}

async function upgradePlugin(channelType: string, plugin: ChannelPlugin): Promise<void> {
  const present = await findPlugin(targetOf(plugin))
  const source = await findSource(plugin)
  const doing = present
    ? `Auto-upgrading ${channelType} plugin: ${present.version ?? null} →`
    : `Installing ${channelType} plugin:`
  try {
    if (source && isOutdated(present, source)) {
      logger.info(`[plugin] ${doing} ${source.version ?? null} (${source.origin})`)
      await install(source, targetOf(plugin))
    } else if (present) {
      await fixupPluginManifest(present.folder)
    }
  } catch (error) {
    logger.warn(`[plugin] Failed to ${present ? 'auto-upgrade' : 'install'} ${channelType} plugin:`, error)
  }
}

/** Removes an installed QQ plugin: the runtime has QQ built in, and would take the plugin for a second one. */
export async function pruneRedundantQqbotExtensionMirror(): Promise<void> {
  const folder = join(getOpenClawConfigDir(), 'extensions', 'qqbot')
  if (!existsSync(folder)) return
  await rm(folder, { recursive: true })
  logger.info(
    '[plugin] Removed ~/.openclaw/extensions/qqbot (QQ channel is built into OpenClaw; avoids duplicate plugin id)',
  )
}

export async function ensureAllBundledPluginsInstalled(): Promise<void> {
  for (const [channelType, { plugin }] of Object.entries(CHANNEL_FACTS)) {
    if (!plugin) continue
    const result = await ensureChannelPluginInstalled(channelType)
    if (!result.installed) logger.warn(`[plugin] ${plugin.label}: ${result.warning}`)
  }
}

/** The application's plugin for a channel, where the runtime can use one. */
async function findPluginFor(channelType: string): Promise<ChannelPlugin | undefined> {
  const plugin = lookUpChannel(CHANNEL_FACTS, channelType)?.plugin
  if (!plugin?.isReplacement) return plugin
  return (await discoverBundledPlugins()).channels.has(channelType) ? plugin : undefined
}

/** The runtime loads every plugin that it is allowed to, even if the plugin's channel is gone. */
async function listChannelsWithPlugins(): Promise<Set<string>> {
  const config = await readOpenClawConfigOrEmpty()
  const allowed = listOf(findObject(config, 'plugins')?.allow).map(id =>
    FEISHU_PLUGIN_ID_CANDIDATES.some(candidate => candidate === id) ? 'feishu' : String(id),
  )
  return new Set([...(await listConfiguredChannelsFromConfig(config)), ...allowed])
}

const targetOf = ({ folder }: ChannelPlugin) => join(getOpenClawConfigDir(), 'extensions', folder)
const bundledFolderOf = ({ folder }: ChannelPlugin) => join(getBundledPluginsDir(), folder)

/** When the application runs from its source, the plugin may lie only among the npm packages. */
async function findSource(plugin: ChannelPlugin): Promise<PluginSource | undefined> {
  const bundled = await findPlugin(bundledFolderOf(plugin))
  if (bundled) return { ...bundled, origin: 'bundled' }
  if (app.isPackaged) return undefined
  const unpacked = await findPlugin(join(dirname(getOpenClawDir()), plugin.packageName))
  return unpacked && { ...unpacked, origin: 'dev/node_modules' }
}

async function findPlugin(folder: string): Promise<PluginCopy | undefined> {
  if (!existsSync(join(folder, 'openclaw.plugin.json'))) return undefined
  const manifest = await readJsonFile(join(folder, 'package.json'))
  const version = manifest?.version
  return { folder, ...(typeof version === 'string' && version && { version }) }
}

/**
 * A newer plugin is replaced, too: the application was tested with the version that it brings along. One without a
 * version is the user's own, except where the application runs from its source.
 */
function isOutdated(present: PluginCopy | undefined, { version, origin }: PluginSource): boolean {
  if (!present) return true
  const isReplaceable = origin === 'dev/node_modules' || present.version !== undefined
  return isReplaceable && version !== undefined && version !== present.version
}

function install({ folder, origin }: PluginSource, target: string): Promise<void> {
  return origin === 'bundled'
    ? replaceFolder(folder, target, { dereference: true, prepare: fixupPluginManifest })
    : copyPluginFromNodeModules(folder, target, fixupPluginManifest)
}
