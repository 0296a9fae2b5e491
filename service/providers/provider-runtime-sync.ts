import { isDeepStrictEqual } from 'node:util'
import { errorText } from '#contract/error-text'
import type { ProviderAccount } from '#contract/providers'
import { findObject, objectsIn, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { agentEntriesOf, modelReferenceOf } from '../runtime-files/agents'
import { withConfigLock } from '../runtime-files/config-mutex'
import { editOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import {
  agentsWithoutModels,
  editAgentModels,
  putAgentModelProvider,
  type AgentModelProviderEntry,
} from './agent-models'
import { authProfileOf, profileIdOf, putAuthProfile, removeAuthProfiles } from './auth-profiles'
import { editCredentials } from './credentials'
import { settleEarlierAccounts } from './earlier-accounts'
import { settleSharedKeys } from './earlier-keys'
import {
  afterWritingDefaultModel,
  afterWriting,
  findAccount,
  findLost,
  findMissing,
  holderOf,
  isStale,
  takeBackTokens,
  type Unwritten,
} from './key-holders'
import { renameMovedModels, settleMovedSignIns } from './moved-sign-ins'
import { readableConfig, readRuntimeFiles, type RuntimeFiles } from './openclaw-providers'
import { ensureProviderDefinitionsLoaded, getProviderConfig } from './provider-catalogue'
import {
  fillDefaultModel,
  fillEntry,
  keepOpenAiAgents,
  listDefaultModel,
  openEntries,
  removeProvider,
} from './provider-entries'
import { apiKeyOf, type ProviderSecret } from './provider-secret'
import { readProviders, storeProviders, type KeyState, type Providers } from './provider-store'
import { getProviderModelRef, modelIdOf, providerEntryOf, takesKeyFromModels } from './runtime-provider'

/** A change is stored, but the runtime's files lack it. The next launch of the gateway makes up for it. */
export class RuntimeSyncError extends Error {
  override name = 'Error'

  constructor(
    cause: unknown,
    /** The keys and tokens have reached the runtime's files; only something else hasn't. */
    readonly hasCredentials = false,
  ) {
    super(errorText(cause), { cause })
  }
}

/** What of the runtime's files is to be written, if they lack something of it. */
interface Part {
  /** Runtime keys. */
  keys: string[]
  defaultModel: boolean
}

/** Makes up for what the runtime's files lack, so that every agent has the keys and sign-ins of all accounts. */
export async function syncAllProviderAuthToRuntime(): Promise<void> {
  await ensureProviderDefinitionsLoaded()
  await withConfigLock(async () => {
    const files = await readRuntimeFiles({ anew: true })
    readableConfig(files)
    const withoutModels = await agentsWithoutModels(files.agentIds)
    const moved = settleMovedSignIns(settleEarlierAccounts(readProviders(), files), files)
    const settled = await settleSharedKeys(moved, files)
    const current = takeBackTokens(settled, files)
    const providers = findLost(findMissing(current, files), files, withoutModels)
    storeProviders(providers)
    const all = { keys: Object.keys(providers.runtimeKeys), defaultModel: true }
    await writeWherePossible(all, providers, files)
    await editOpenClawConfig(config => {
      renameMovedModels(config)
      keepOpenAiAgents(config, providers)
    })
  })
}

/**
 * The accounts as they are stored, with the tokens that the runtime has renewed. Every agent gets these too, and what got
 * lost with a file that was deleted or restored is written again. Answers the files as they are then.
 */
export async function readCurrentProviders(
  found: RuntimeFiles,
): Promise<{ providers: Providers; files: RuntimeFiles }> {
  const withoutModels = await agentsWithoutModels(found.agentIds)
  const stored = readProviders()
  const settled = await settleSharedKeys(stored, found)
  const current = findLost(takeBackTokens(settled, found), found, withoutModels)
  if (current === stored) return { providers: stored, files: found }
  storeProviders(current)
  // A default model that waited for the next launch would then replace one that somebody has written meanwhile.
  const defaultModel = !isDeepStrictEqual(current.staleDefaultModel, stored.staleDefaultModel)
  const keys = changedKeys(stored, current)
  const providers = await writeWherePossible({ keys, defaultModel }, current, found)
  return { providers, files: await readRuntimeFiles() }
}

export const changedKeys = (former: Providers, providers: Providers): string[] =>
  Object.keys(providers.runtimeKeys).filter(
    key => !isDeepStrictEqual(providers.runtimeKeys[key], former.runtimeKeys[key]),
  )

/** A file that can't be written, or is read-only on purpose, is left alone until the next launch of the gateway. */
async function writeWherePossible(part: Part, providers: Providers, files: RuntimeFiles): Promise<Providers> {
  try {
    return await writeRuntimeFiles(part, providers, files)
  } catch (error) {
    logger.warn("The runtime's files still lack something of the model providers:", error)
    return readProviders()
  }
}

/**
 * Writes what the runtime's files lack, and stores that they have it. Every file is tried before the first failure is
 * raised.
 */
export async function writeRuntimeFiles(
  { keys, defaultModel }: Part,
  providers: Providers,
  { config, agentIds }: RuntimeFiles,
): Promise<Providers> {
  const places = keys.flatMap(key => {
    const state = providers.runtimeKeys[key]
    return state && isStale(state) ? [{ key, state, holder: holderOf(key, providers) }] : []
  })
  const failures: unknown[] = []
  const fails = async (edit: Promise<void>) => {
    const before = failures.length
    await edit.catch((error: unknown) => failures.push(error))
    return failures.length > before
  }

  const agents = config instanceof Error ? [] : agentEntriesOf(config)
  const ownModels = new Map(agents.map(agent => [agent.id.trim(), modelReferenceOf(agent.model)]))
  const edits = places.map(place => ({
    agentIds: agentIds.filter(id => place.state.staleAgents.includes(id)),
    change: (document: JsonObject) => fillCredentials(document, place, providers),
  }))
  const refusals = await editCredentials(edits.filter(edit => edit.agentIds.length > 0))
  failures.push(...refusals.values())
  const unwritten: Unwritten = { profiles: [...refusals.keys()], models: [], config: false }
  for (const agentId of agentIds) {
    const fillModels = (document: JsonObject) => {
      for (const place of places) fillAgentModels(document, place, providers, agentId)
      fillOwnModel(document, ownModels.get(agentId), providers)
    }
    if (await fails(editAgentModels(agentId, fillModels))) unwritten.models.push(agentId)
  }

  const fillsDefaultModel = defaultModel && providers.staleDefaultModel.length > 0
  if (fillsDefaultModel || places.some(({ state }) => state.entry !== 'written')) {
    const fill = (document: OpenClawConfig) => {
      // A fallback is replaced where it stands, before its former provider goes with all that names it.
      if (fillsDefaultModel) fillDefaultModel(document, providers)
      for (const place of places) fillConfig(document, place, providers)
      if (fillsDefaultModel) listDefaultModel(document, providers)
      keepOpenAiAgents(document, providers)
    }
    unwritten.config = await fails(editOpenClawConfig(fill))
  }
  const written = places.map(({ key }) => key)
  let result = afterWriting(providers, written, unwritten)
  if (fillsDefaultModel && !unwritten.config) result = afterWritingDefaultModel(result)
  if (result !== providers) storeProviders(result)
  if (failures.length > 0) throw new RuntimeSyncError(failures[0], unwritten.profiles.length === 0)
  return result
}

/** One runtime key whose holder the files lack. Without a holder, all that stands under the key is removed. */
interface Place {
  key: string
  state: KeyState
  holder: ProviderAccount | undefined
}

function fillCredentials(document: JsonObject, { key, holder, state }: Place, providers: Providers): void {
  const secret = holder && providers.secretOf(holder.id)
  if (secret) return putAuthProfile(document, authProfileOf(key, secret))
  // Other profiles than ours are somebody's own. They go only when the provider's last account has been deleted.
  const isDeleted = !holder && !findAccount(providers, state.holder)
  removeAuthProfiles(document, (id, { provider }) => (isDeleted ? provider === key : id === profileIdOf(key)))
}

function fillAgentModels(
  document: JsonObject,
  { key, holder, state }: Place,
  providers: Providers,
  agentId: string,
): void {
  const isStale = state.staleModels.includes(agentId)
  if (!isStale && state.entry === 'written') return
  const modelId = holder && modelIdOf(key, getProviderModelRef(holder))
  const entry = holder && agentEntryOf(holder, providers.secretOf(holder.id), modelId)
  if (entry?.apiKey) return putAgentModelProvider(document, key, entry)
  const stored = findObject(document, 'providers', key)
  if (!stored || !isStale) return
  // A former address or key must not stand beside the holder's credentials.
  delete stored.apiKey
  if (entry) putAgentModelProvider(document, key, { ...entry, modelId: undefined })
  else delete findObject(document, 'providers')?.[key]
}

/** An agent with a model of its own has to know that model's provider. */
function fillOwnModel(document: JsonObject, reference = '', providers: Providers): void {
  const [, key, modelId] = /^([^/]+)\/(.+)/.exec(reference) ?? []
  const holder = key && holderOf(key, providers)
  if (!holder) return
  const known = objectsIn(findObject(document, 'providers', key)?.models)
  if (known.some(({ id }) => id === modelId)) return
  const entry = agentEntryOf(holder, providers.secretOf(holder.id), modelId)
  if (entry) putAgentModelProvider(document, key, entry)
}

function agentEntryOf(
  account: ProviderAccount,
  secret: ProviderSecret | undefined,
  modelId: string | undefined,
): AgentModelProviderEntry | undefined {
  const entry = providerEntryOf(account, secret)
  if (!entry) return undefined
  const { baseUrl, api, authHeader } = entry
  // The name of a variable is of no use there, and would replace a key that can't be read now.
  const apiKey = takesKeyFromModels(account) && (apiKeyOf(secret) ?? (authHeader && entry.apiKey))
  return { baseUrl, api, authHeader, modelId, ...(apiKey && { apiKey }) }
}

function fillConfig(config: OpenClawConfig, { key, state, holder }: Place, providers: Providers): void {
  if (state.entry === 'written') return
  if (!holder) {
    const former = findAccount(providers, state.holder)
    const apiKey = findObject(config, 'models', 'providers', key)?.apiKey
    const isByHand = former && apiKey && apiKey !== getProviderConfig(former.vendorId)?.apiKeyEnv
    // A key that somebody has written there is still of use when the account has signed in instead.
    if (!isByHand) removeProvider(config, key)
    return
  }
  if (state.entry === 'former') {
    const entries = openEntries(config)
    const { entry } = providers.setAsideOf(holder.id)
    if (entry) {
      entries[key] = entry
      return
    }
    delete entries[key]
  }
  fillEntry(config, holder, providers, state.entry)
}
