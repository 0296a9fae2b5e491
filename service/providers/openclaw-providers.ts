import type { CatalogModel } from '#contract/providers'
import {
  assignGiven,
  findObject,
  isJsonObject,
  objectAt,
  objectsIn,
  type JsonObject,
} from '../core/json-object'
import { agentIdsOf, modelReferenceOf } from '../runtime-files/agents'
import { ensureGatewayMode } from '../runtime-files/launch-defaults'
import { configureMoonshotSearch, MOONSHOT_BASE_URL } from '../runtime-files/moonshot-search'
import { readOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import { readAuthProfiles } from './agent-files'
import { modelIdOf, plainKeyOf, type ProviderEntry } from './runtime-provider'

/** The providers in the runtime's files, also those that somebody else has written there. */
export interface RuntimeProviders {
  /** The settings of each provider, by runtime key. They are empty where the files hold only credentials. */
  entries: Map<string, JsonObject>
  /** The runtime keys of all providers that the files mention as being in use. */
  active: Set<string>
  /** Empty when no default model is set. */
  defaultModel: string
  apiKeys: Map<string, string>
}

/** Providers that are no longer offered. What the runtime's files still hold of them makes no accounts. */
const DEPRECATED_PROVIDER_IDS = ['qwen-portal']

export async function readRuntimeProviders(): Promise<RuntimeProviders> {
  const config = await readOpenClawConfig()
  const agentProfiles = await Promise.all(agentIdsOf(config).map(readAuthProfiles))
  const profiles = [...Object.values(findObject(config, 'auth', 'profiles') ?? {}), ...agentProfiles.flat()]
  const credentials = profiles
    .filter(isJsonObject)
    .flatMap(({ provider, key }) =>
      typeof provider === 'string' ? [{ provider: plainKeyOf(provider), key }] : [],
    )

  const entries = new Map<string, JsonObject>()
  for (const [key, entry] of Object.entries(findObject(config, 'models', 'providers') ?? {})) {
    entries.set(key, isJsonObject(entry) ? entry : {})
  }
  const active = new Set(entries.keys())
  for (const [id, plugin] of Object.entries(findObject(config, 'plugins', 'entries') ?? {})) {
    if (id.endsWith('-auth') && isJsonObject(plugin) && plugin.enabled)
      active.add(id.slice(0, -'-auth'.length))
  }
  const defaultModel = defaultModelOf(config)
  if (defaultModel.includes('/')) active.add(defaultModel.slice(0, defaultModel.indexOf('/')))

  const apiKeys = new Map<string, string>()
  for (const { provider, key } of credentials) {
    active.add(provider)
    if (!entries.has(provider)) entries.set(provider, {})
    if (typeof key === 'string' && key && !apiKeys.has(provider)) apiKeys.set(provider, key)
  }
  for (const id of DEPRECATED_PROVIDER_IDS) {
    active.delete(id)
    entries.delete(id)
  }
  return { entries, active, defaultModel, apiKeys }
}

const defaultModelOf = (config: OpenClawConfig) =>
  modelReferenceOf(findObject(config, 'agents', 'defaults')?.model)

/**
 * Stored models with a description stay. Those with nothing but a name were written by us for an account's former
 * choice, and give way to the present ones.
 */
export function putProviderEntry(
  config: OpenClawConfig,
  key: string,
  entry: ProviderEntry,
  models: { known: CatalogModel[]; ids: string[] },
): void {
  const stored = objectAt(config, 'models', 'providers', key)
  const described = objectsIn(stored.models).filter(
    ({ id, name, ...details }) => id !== name || Object.keys(details).length > 0,
  )
  const named = models.ids.map(id => ({ id, name: id }))
  const all = [...models.known, ...described, ...named]
  assignGiven(stored, entry)
  stored.models = all.filter(({ id }, index) => all.findIndex(model => model.id === id) === index)
  if (isJsonObject(stored.headers) && Object.keys(stored.headers).length === 0) delete stored.headers
  if (key === 'moonshot' && entry.baseUrl === MOONSHOT_BASE_URL) configureMoonshotSearch(config)
}

/** Without `fallbacks` the stored ones stay, unless the default model now belongs to another provider. */
export function putDefaultModel(config: OpenClawConfig, reference: string, fallbacks?: string[]): void {
  const key = reference.slice(0, reference.indexOf('/'))
  const stays = modelIdOf(key, defaultModelOf(config)) !== undefined
  const model = objectAt(config, 'agents', 'defaults', 'model')
  model.primary = reference
  if (fallbacks || !stays || !Array.isArray(model.fallbacks)) model.fallbacks = fallbacks ?? []
  ensureGatewayMode(config)
}

export function removeProvider(config: OpenClawConfig, key: string): void {
  const plugin = findObject(config, 'plugins', 'entries', `${key}-auth`)
  if (plugin) plugin.enabled = false
  delete findObject(config, 'models', 'providers')?.[key]
  const profiles = findObject(config, 'auth', 'profiles') ?? {}
  for (const id of Object.keys(profiles)) if (findObject(profiles, id)?.provider === key) delete profiles[id]

  const isOfProvider = (reference: unknown) =>
    typeof reference === 'string' && modelIdOf(key, reference) !== undefined
  const defaults = findObject(config, 'agents', 'defaults')
  if (isOfProvider(defaults?.model)) delete defaults?.model
  const model = findObject(defaults, 'model')
  if (!model) return
  if (isOfProvider(model.primary)) delete model.primary
  if (!Array.isArray(model.fallbacks) || !model.fallbacks.some(isOfProvider)) return
  const others = model.fallbacks.filter(reference => !isOfProvider(reference))
  if (others.length > 0) model.fallbacks = others
  else delete model.fallbacks
}
