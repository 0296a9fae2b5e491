import type { ProviderAccount } from '#contract/providers'
import { MAIN_AGENT_ID } from '#contract/agents'
import { listExistingAgentIdsOnDisk } from '../agents-channels/agent-folders'
import { isFolderName } from '../core/folders'
import { findObject, isJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { agentIdsOf, modelReferenceOf } from '../runtime-files/agents'
import { readOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import { BrokenFileError } from '../runtime-files/shared-file'
import { hasAuthProfiles, readAuthProfiles } from './agent-files'
import { adoptAuthProfiles } from './credential-store'
import type { Providers } from './provider-store'
import { plainKeyOf, providerEntryOf, runtimeKeyOf } from './runtime-provider'

/** What the runtime's files say at one moment. */
export interface RuntimeFiles {
  /** `openclaw.json`, or why it can't be read. */
  config: OpenClawConfig | Error
  /** The agents that have credentials or should have some. */
  agentIds: string[]
  /** Those of them that `openclaw.json` names. */
  listedIds: string[]
  /**
   * The agents' credentials at providers: by agent, then by the names that the runtime gives them. An agent whose file
   * can't be read is missing.
   */
  profiles: Map<string, JsonObject>
  /** The agents whose credentials are no valid JSON, and begin anew. */
  brokenIds: string[]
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

export async function readRuntimeFiles(): Promise<RuntimeFiles> {
  const config = await readOpenClawConfig().catch((error: Error) => error)
  const listed = config instanceof Error ? [MAIN_AGENT_ID] : agentIdsOf(config)
  // An agent that somebody has taken out of the list may come back, with the credentials that it had.
  const existing = (await listExistingAgentIdsOnDisk()).filter(isFolderName)
  for (const id of existing) await adoptAuthProfiles(id)
  const former = existing.filter(hasAuthProfiles)
  const agentIds = [...new Set([...listed, ...former])].filter(isFolderName)
  const profiles = new Map<string, JsonObject>()
  const brokenIds: string[] = []
  for (const id of agentIds) {
    await readAuthProfiles(id).then(
      found => profiles.set(id, found),
      (error: unknown) => {
        logger.warn(`The credentials of the agent "${id}" can't be read:`, error)
        if (error instanceof BrokenFileError) brokenIds.push(id)
      },
    )
  }
  return { config, agentIds, listedIds: agentIds.filter(id => listed.includes(id)), profiles, brokenIds }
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
