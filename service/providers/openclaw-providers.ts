import type { ProviderAccount } from '#contract/providers'
import { MAIN_AGENT_ID } from '#contract/agents'
import { isFolderName } from '../core/folders'
import { findObject, isJsonObject, type JsonObject } from '../core/json-object'
import { agentIdsOf, modelReferenceOf } from '../runtime-files/agents'
import { readOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import type { Credentials } from './auth-profiles'
import { readCredentials } from './credentials'
import type { Providers } from './provider-store'
import { plainKeyOf, providerEntryOf, runtimeKeyOf } from './runtime-provider'

/** What the runtime's files say at one moment. */
export interface RuntimeFiles extends Credentials {
  /** `openclaw.json`, or why it can't be read. */
  config: OpenClawConfig | Error
  /** Those of the agents that `openclaw.json` names. */
  listedIds: string[]
}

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

/** `anew` also looks for tokens that the runtime has renewed, and for credentials that got lost. */
export async function readRuntimeFiles({ anew = false } = {}): Promise<RuntimeFiles> {
  const config = await readOpenClawConfig().catch((error: Error) => error)
  const listedIds = config instanceof Error ? [MAIN_AGENT_ID] : agentIdsOf(config).filter(isFolderName)
  return { config, listedIds, ...(await readCredentials(listedIds, config, anew)) }
}

/** For what can't be decided without `openclaw.json`. */
export function readableConfig({ config }: RuntimeFiles): OpenClawConfig {
  if (config instanceof Error) throw config
  return config
}

/** `agentIds` names the agents whose credentials count. */
export function runtimeProvidersIn(files: RuntimeFiles, agentIds = files.agentIds): RuntimeProviders {
  const config = readableConfig(files)
  const credentials = [findObject(config, 'auth', 'profiles'), ...agentIds.map(id => files.profiles.get(id))]
    .flatMap(named => Object.values(named ?? {}))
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

export const defaultModelOf = (config: OpenClawConfig) =>
  modelReferenceOf(findObject(config, 'agents', 'defaults')?.model)

/**
 * Tells whether somebody has taken the account's provider out of the runtime's files. Nobody knows while one of them
 * can't be read, and an account without a key may have nothing in them.
 */
export function isGone(account: ProviderAccount, files: RuntimeFiles, providers: Providers): boolean {
  if (files.config instanceof Error || files.profiles.size < files.agentIds.length) return false
  const { active } = runtimeProvidersIn(files)
  const secret = providers.secretOf(account.id)
  const isNamed = [account.vendorId, account.id, runtimeKeyOf(account)].some(name => active.has(name))
  return !isNamed && Boolean(secret ?? providerEntryOf(account, secret))
}
