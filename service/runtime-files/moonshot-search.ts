import { PROVIDER_TYPES } from '#contract/provider-types'
import type { OpenClawConfig } from './openclaw-config'
import { openPlugins } from './plugins'
import { findObject, objectAt } from '../core/json-object'

export const MOONSHOT_BASE_URL = PROVIDER_TYPES.moonshot.defaultBaseUrl

/**
 * The web search that comes with Moonshot's models asks at their address, with the key of their own profile.
 * Its settings once stood among the tools.
 */
export function configureMoonshotSearch(config: OpenClawConfig): void {
  const plugin = objectAt(openPlugins(config), 'entries', 'moonshot', 'config')
  const { apiKey: _, ...search } = { ...formerSearch(config), ...findObject(plugin, 'webSearch') }
  plugin.webSearch = { ...search, baseUrl: MOONSHOT_BASE_URL }
  removeFormerSearch(config)
}

export function repairMoonshotSearch(config: OpenClawConfig): void {
  if (!findObject(config, 'models', 'providers', 'moonshot')) return
  if (formerSearch(config)) configureMoonshotSearch(config)
  delete findObject(config, 'plugins', 'entries', 'moonshot', 'config', 'webSearch')?.apiKey
}

const formerSearch = (config: OpenClawConfig) => findObject(config, 'tools', 'web', 'search', 'kimi')

/** With the levels above it that are empty then. */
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
