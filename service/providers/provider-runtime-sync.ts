import { errorText } from '#contract/error-text'
import type { ProviderAccount } from '#contract/providers'
import { findObject, type JsonObject } from '../core/json-object'
import { agentEntriesOf, agentIdsOf, listConfiguredAgentIds, modelReferenceOf } from '../runtime-files/agents'
import { withConfigLock } from '../runtime-files/config-mutex'
import {
  editOpenClawConfig,
  readOpenClawConfigOrEmpty,
  type OpenClawConfig,
} from '../runtime-files/openclaw-config'
import {
  authProfileOf,
  editAgentModels,
  editAuthProfiles,
  putAgentModelProvider,
  putAuthProfile,
  removeAuthProfiles,
  type AgentModelProviderEntry,
} from './agent-files'
import { putDefaultModel, putProviderEntry, removeProvider } from './openclaw-providers'
import { apiKeyOf, type OAuthSecret, type ProviderSecret } from './provider-secret'
import { readProviders, type Providers } from './provider-store'
import {
  browserSignInOf,
  getProviderFallbackModelRefs,
  getProviderModelRef,
  hasOwnAddress,
  holderOf,
  isMinimax,
  knownModelsOf,
  modelIdOf,
  providerEntryOf,
  runtimeKeyOf,
} from './runtime-provider'

/** A change is stored, but the runtime's files lack it. Making the same change again writes them. */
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

interface Change {
  /** The default account is a new one or has changed. */
  setsDefaultModel?: boolean
  /** The runtime's files lose any API key, also one that isn't stored here. */
  forgetsKey?: boolean
  /** The user has just signed in: the new tokens replace those that the runtime may have renewed. */
  isFreshSignIn?: boolean
}

/** What the runtime's files are to hold under one runtime key. */
interface Place extends Change {
  key: string
  /** The account that the files hold under this runtime key; undefined when none is left. */
  holder: ProviderAccount | undefined
  secret: ProviderSecret | undefined
  /** API keys to remove: of accounts that share the runtime key or did so, and the holder's former one. */
  otherKeys: unknown[]
  /** The headers of all these accounts, as JSON. */
  otherHeaders: unknown[]
}

/**
 * Brings the runtime's files in line with the accounts under these runtime keys. `former` are the accounts before
 * the change. Every file is tried before the first failure is raised.
 */
export async function syncRuntimeKeys(
  keys: string[],
  former: Providers,
  providers: Providers,
  change: Change = {},
): Promise<void> {
  const places = keys.map(key => ({ ...placeOf(key, former, providers), ...change }))
  const config = await readOpenClawConfigOrEmpty()
  const agentIds = agentIdsOf(config)
  const ownModels = new Map(
    agentEntriesOf(config).map(agent => [agent.id.trim(), modelReferenceOf(agent.model)]),
  )
  const results = await Promise.allSettled([
    editAuthProfiles(agentIds, document => {
      for (const place of places) fillCredentials(document, place)
    }),
    editAgentModels(agentIds, (document, agentId) => {
      for (const place of places) fillAgentModels(document, place)
      fillOwnModel(document, ownModels.get(agentId), providers)
    }),
    editOpenClawConfig(document => {
      for (const place of places) fillConfig(document, place, providers)
      if (change.setsDefaultModel) fillDefaultModel(document, providers)
    }),
  ])
  const failed = results.find(({ status }) => status === 'rejected')
  const hasCredentials = results[0].status === 'fulfilled'
  if (failed) throw new RuntimeSyncError((failed as PromiseRejectedResult).reason, hasCredentials)
}

/** Gives every agent the keys and sign-ins of all accounts. */
export async function syncAllProviderAuthToRuntime(): Promise<void> {
  // Without the lock, a key that is deleted meanwhile could come back.
  await withConfigLock(async () => {
    const providers = readProviders()
    const keys = new Set(providers.accounts.map(runtimeKeyOf))
    const places = [...keys].map(key => placeOf(key, providers, providers))
    const fill = (document: JsonObject) => places.forEach(place => fillCredentials(document, place))
    await editAuthProfiles(await listConfiguredAgentIds(), fill, { beginsAnew: false })
  })
}

function placeOf(key: string, former: Providers, providers: Providers): Place {
  const holder = holderOf(key, providers)
  const secret = holder && providers.secretOf(holder.id)
  const sharing = [former, providers].flatMap(({ accounts, secretOf }) =>
    accounts
      .filter(account => runtimeKeyOf(account) === key)
      .map(({ id, headers }) => ({ headers, apiKey: apiKeyOf(secretOf(id)) })),
  )
  return {
    key,
    holder,
    secret,
    otherKeys: sharing.flatMap(({ apiKey }) => (apiKey && apiKey !== apiKeyOf(secret) ? apiKey : [])),
    otherHeaders: sharing.flatMap(({ headers }) => (headers ? JSON.stringify(headers) : [])),
  }
}

function fillCredentials(document: JsonObject, place: Place): void {
  const { key, holder, secret, otherKeys } = place
  removeAuthProfiles(document, ({ provider, type, key: apiKey }) => {
    if (provider !== key) return false
    return !holder || (type === 'api_key' && (place.forgetsKey || otherKeys.includes(apiKey)))
  })
  if (!secret) return
  const stored = findObject(document, 'profiles', `${key}:default`)
  if (secret.type === 'oauth' && !place.isFreshSignIn && isRenewed(stored, secret)) return
  putAuthProfile(document, authProfileOf(key, secret))
}

/** Whether the runtime has renewed a sign-in's tokens in its own file, which makes the stored ones worthless. */
function isRenewed(stored: JsonObject | undefined, { expiresAt, email, subject }: OAuthSecret): boolean {
  const isSame = (theirs: unknown, ours: unknown) => !theirs || !ours || theirs === ours
  return (
    stored?.type === 'oauth' &&
    Number(stored.expires) > expiresAt &&
    isSame(stored.email, email) &&
    isSame(stored.projectId, subject)
  )
}

function fillAgentModels(document: JsonObject, { key, holder, secret, otherKeys }: Place): void {
  const stored = findObject(document, 'providers', key)
  if (otherKeys.includes(stored?.apiKey)) delete stored?.apiKey
  if (!holder) {
    delete findObject(document, 'providers')?.[key]
    return
  }
  const entry = agentEntryOf(holder, secret, modelIdOf(key, getProviderModelRef(holder)))
  if (entry?.apiKey) putAgentModelProvider(document, key, entry)
}

/** An agent with a model of its own has to know that model's provider. */
function fillOwnModel(document: JsonObject, reference = '', providers: Providers): void {
  const [, key, modelId] = /^([^/]+)\/(.+)/.exec(reference) ?? []
  const holder = key && holderOf(key, providers)
  if (!holder) return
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
  const isCarrier = hasOwnAddress(account.vendorId) || isMinimax(account)
  return { baseUrl, api, authHeader, modelId, ...(isCarrier && { apiKey: apiKeyOf(secret) ?? entry.apiKey }) }
}

function fillConfig(config: OpenClawConfig, place: Place, providers: Providers): void {
  const { key, holder, secret, otherHeaders } = place
  if (!holder) return removeProvider(config, key)
  const entry = providerEntryOf(holder, secret)
  if (!entry) {
    // The runtime knows this provider's address by itself; a former one in the file would be in the way.
    const isReached = browserSignInOf(holder) || (!holder.baseUrl && !holder.apiProtocol)
    if (isReached) delete findObject(config, 'models', 'providers')?.[key]
    return
  }

  const stored = findObject(config, 'models', 'providers', key)
  if (!entry.headers && otherHeaders.includes(JSON.stringify(stored?.headers))) delete stored?.headers
  // Without a stored key, the one in the file is somebody else's and stays.
  if (stored?.apiKey && !secret && !entry.authHeader) delete entry.apiKey
  const references = [getProviderModelRef(holder), ...getProviderFallbackModelRefs(holder, providers)]
  const ids = references.flatMap(reference => modelIdOf(key, reference) ?? [])
  putProviderEntry(config, key, entry, { known: knownModelsOf(holder, entry), ids })
}

function fillDefaultModel(config: OpenClawConfig, providers: Providers): void {
  const account = providers.accounts.find(({ isDefault }) => isDefault)
  const reference = account && getProviderModelRef(account)
  if (!reference) return
  const choosesFallbacks = account.fallbackModels ?? account.fallbackAccountIds
  const fallbacks = choosesFallbacks && getProviderFallbackModelRefs(account, providers)
  putDefaultModel(config, reference, fallbacks)
}
