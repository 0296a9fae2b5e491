import { isDeepStrictEqual } from 'node:util'
import { PROVIDER_TYPES } from '#contract/provider-types'
import type { OpenClawConfig } from './openclaw-config'
import { openPlugins } from './plugins'
import { findObject, objectAt } from '../core/json-object'

export const MOONSHOT_BASE_URL = PROVIDER_TYPES.moonshot.defaultBaseUrl

/**
 * Moves the settings of Moonshot's web search from the tools, where they once stood, to its plugin. The search uses
 * the key of the provider's own profile, and always asks at Moonshot's address.
 */
export function configureMoonshotSearch(config: OpenClawConfig): void {
  const plugin = objectAt(openPlugins(config), 'entries', 'moonshot', 'config')
  const { apiKey: _, ...search } = { ...formerSearch(config), ...findObject(plugin, 'webSearch') }
  plugin.webSearch = { ...search, baseUrl: MOONSHOT_BASE_URL }
  removeFormerSearch(config)
}

export function repairMoonshotSearch(config: OpenClawConfig): void {
  if (!findObject(config, 'models', 'providers', 'moonshot')) return removeUnusedSearch(config)
  if (formerSearch(config)) configureMoonshotSearch(config)
  delete findObject(config, 'plugins', 'entries', 'moonshot', 'config', 'webSearch')?.apiKey
}

/** Without the provider, the runtime would still fetch the plugin, and wait for the internet at each start. */
function removeUnusedSearch(config: OpenClawConfig): void {
  const entries = findObject(config, 'plugins', 'entries')
  const ours = { config: { webSearch: { baseUrl: MOONSHOT_BASE_URL } } }
  if (isDeepStrictEqual(entries?.moonshot, ours)) delete entries?.moonshot
}

const formerSearch = (config: OpenClawConfig) => findObject(config, 'tools', 'web', 'search', 'kimi')

/** Deletes the settings below `tools`, and the levels above them that are then empty. */
function removeFormerSearch(config: OpenClawConfig): void {
  const tools = findObject(config, 'tools')
  const web = findObject(tools, 'web')
  const search = findObject(web, 'search')
  if (!search || !Object.hasOwn(search, 'kimi')) return
  delete search.kimi
  const isEmpty = (value: object | undefined) => value && Object.keys(value).length === 0
  if (isEmpty(search)) delete web?.search
  if (isEmpty(web)) delete tools?.web
  if (isEmpty(tools)) delete config.tools
}
