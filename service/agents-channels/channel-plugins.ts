import { findObject, listOf, objectAt } from '../core/json-object'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import {
  FEISHU_PLUGIN_ID_CANDIDATES,
  openPlugins,
  resolveInstalledFeishuPluginId,
} from '../runtime-files/plugins'

interface PluginName {
  id: string
  /** Other names it goes by in older documents. */
  formerIds: readonly string[]
}

/** Lets the runtime load the plugin that a channel needs. */
export async function ensurePluginAllowlist(config: OpenClawConfig, channelType: string): Promise<void> {
  const plugin = await pluginNameOf(channelType)
  if (!plugin) return
  const { id, formerIds } = plugin
  const plugins = openPlugins(config)
  const allow = listOf(plugins.allow)
  const isFormer = (name: unknown) => formerIds.includes(name as string)
  const isOff = plugins.enabled === false || findObject(plugins, 'entries', id)?.enabled === false
  if (allow.includes(id) && !isOff) return

  plugins.enabled = true
  plugins.allow = [...allow.filter(name => name !== id && !isFormer(name)), id]
  // Being allowed is enough for it, unless somebody has switched it off.
  if (channelType === 'dingtalk' && !findObject(plugins, 'entries', id)) return
  const entries = objectAt(plugins, 'entries')
  for (const name of formerIds) delete entries[name]
  objectAt(entries, id).enabled = true
}

async function pluginNameOf(channelType: string): Promise<PluginName | undefined> {
  switch (channelType) {
    case 'dingtalk':
    case 'wecom':
      return { id: channelType, formerIds: [] }
    case 'qqbot':
      return { id: 'openclaw-qqbot', formerIds: ['qqbot'] }
    case 'feishu': {
      const id = (await resolveInstalledFeishuPluginId()) ?? FEISHU_PLUGIN_ID_CANDIDATES[0]
      return { id, formerIds: ['feishu', ...FEISHU_PLUGIN_ID_CANDIDATES].filter(name => name !== id) }
    }
    default:
      return undefined
  }
}
