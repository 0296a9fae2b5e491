import type { ProviderAccount } from '#contract/providers'
import {
  assignGiven,
  findObject,
  isJsonObject,
  listOf,
  objectAt,
  objectsIn,
  type JsonObject,
} from '../core/json-object'
import { ensureGatewayMode } from '../runtime-files/launch-defaults'
import { configureMoonshotSearch, MOONSHOT_BASE_URL } from '../runtime-files/moonshot-search'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { refuseOtherForm } from '../runtime-files/other-form'
import { openPlugins } from '../runtime-files/plugins'
import { defaultModelOf } from './openclaw-providers'
import { getSignedInProvider } from './provider-catalogue'
import type { EntryState, Providers } from './provider-store'
import {
  getProviderFallbackModelRefs,
  getProviderModelRef,
  knownModelsOf,
  modelIdOf,
  providerEntryOf,
  runtimeKeyOf,
} from './runtime-provider'

/**
 * Writes what an account says into its provider's entry, as far as the entry lacks it. All else stays: somebody else has
 * put it.
 */
export function fillEntry(
  config: OpenClawConfig,
  account: ProviderAccount,
  providers: Providers,
  lacking: EntryState = 'changed',
): void {
  const key = runtimeKeyOf(account)
  const secret = providers.secretOf(account.id)
  const hasSecret = secret !== undefined || providers.isLocked(account.id)
  const entry = providerEntryOf(account, secret)
  if (!entry) {
    // The runtime knows this provider's address by itself. A key in the file would go before the account's.
    const entries = findObject(config, 'models', 'providers')
    const stored = findObject(entries, key)
    if (hasSecret) delete stored?.apiKey
    if (stored && Object.keys(stored).length === 0) delete entries?.[key]
    return
  }
  const stored = objectAt(openEntries(config), key)
  // Without a stored key, the one in the file is somebody else's and stays.
  if (stored.apiKey && !hasSecret && !entry.authHeader) delete entry.apiKey
  // The key of a provider without a variable is only in the agents' files. One in this file would go before it.
  if (lacking === 'changed' && hasSecret && !entry.apiKey) delete stored.apiKey
  // What the account says as before, somebody else may have changed.
  if (lacking !== 'changed') Object.assign(entry, stored, lacking === 'headers' && { headers: entry.headers })
  assignGiven(stored, entry)
  if (isJsonObject(stored.headers) && Object.keys(stored.headers).length === 0) delete stored.headers

  stored.models = completeModelsOf(stored, account, providers)
  if (key === 'moonshot' && entry.baseUrl === MOONSHOT_BASE_URL) configureMoonshotSearch(config)
}

/** The models that an entry lists, with those that the provider is known to have and those that the account names. */
function completeModelsOf(entry: JsonObject, account: ProviderAccount, providers: Providers): JsonObject[] {
  const references = [getProviderModelRef(account), ...getProviderFallbackModelRefs(account, providers)]
  const named = references.flatMap(reference => {
    const id = modelIdOf(runtimeKeyOf(account), reference)
    return id === undefined ? [] : { id, name: id }
  })
  const all = [...objectsIn(entry.models), ...knownModelsOf(account, entry), ...named]
  return all.filter(({ id }, index) => all.findIndex(model => model.id === id) === index)
}

/** The models that the account's entry still lacks. An entry without a list leaves the choice to the runtime. */
export function unlistedModelsOf(
  entry: JsonObject,
  account: ProviderAccount,
  providers: Providers,
): JsonObject[] {
  const { models } = entry
  if (!Array.isArray(models)) return []
  return completeModelsOf(entry, account, providers).filter(model => !models.includes(model))
}

export function openEntries(config: OpenClawConfig): JsonObject {
  refuseOtherForm(config, ['models', 'providers'])
  return objectAt(config, 'models', 'providers')
}

/** The entry that an account gets where there is none yet; undefined for a provider that the runtime knows by itself. */
export function ownEntryOf(account: ProviderAccount, providers: Providers): JsonObject | undefined {
  return filledEntryOf(undefined, account, providers)
}

export function filledEntryOf(
  entry: JsonObject | undefined,
  account: ProviderAccount,
  providers: Providers,
  lacking?: EntryState,
): JsonObject | undefined {
  const key = runtimeKeyOf(account)
  const config = { models: { providers: entry ? { [key]: structuredClone(entry) } : {} } }
  fillEntry(config, account, providers, lacking)
  return findObject(config, 'models', 'providers', key)
}

/** The fallbacks that an account names; undefined when its user has never chosen any. */
export const chosenFallbacksOf = (account: ProviderAccount, providers: Providers): string[] | undefined =>
  (account.fallbackModels ?? account.fallbackAccountIds) && getProviderFallbackModelRefs(account, providers)

/** Puts an account's present fallbacks where its former ones stand. What somebody else has added or removed stays so. */
export function revisedFallbacks(found: unknown[], former: string[] = [], present: string[] = []): unknown[] {
  const added = present.filter(model => !former.includes(model))
  const isOver = (model: unknown) => former.includes(model as string) && !present.includes(model as string)
  const revised = found.flatMap(model => (isOver(model) ? added.splice(0, 1) : [model]))
  const all = [...new Set([...revised, ...added])]
  const inOrder = present.filter(model => all.includes(model))
  return all.map(model => (present.includes(model as string) ? inOrder.shift() : model))
}

/** The fallbacks that `openclaw.json` should have while the account is the default. */
export function defaultFallbacksOf(
  account: ProviderAccount,
  config: OpenClawConfig,
  providers: Providers,
): unknown[] {
  const chosen = chosenFallbacksOf(account, providers) ?? []
  if (providers.staleDefaultModel.includes('fallbacks')) {
    return providers.setAsideOf(account.id).fallbacks ?? chosen
  }
  const found = listOf(findObject(config, 'agents', 'defaults', 'model')?.fallbacks)
  const former = providers.staleDefaultModel.find(part => Array.isArray(part))
  return former ? revisedFallbacks(found, former, chosen) : found
}

/** Writes those parts of the default model that aren't the default account's yet. */
export function fillDefaultModel(config: OpenClawConfig, providers: Providers): void {
  const stale = providers.staleDefaultModel
  if (stale.length === 0) return
  const account = providers.accounts.find(({ isDefault }) => isDefault)
  if (!account) {
    const defaults = findObject(config, 'agents', 'defaults')
    if (isJsonObject(defaults?.model)) assignGiven(defaults.model, { primary: null, fallbacks: null })
    else delete defaults?.model
    return
  }
  const own = getProviderModelRef(account)
  const reference = stale.includes('primary') ? own : defaultModelOf(config) || own
  if (!reference) return
  refuseOtherForm(config, ['agents', 'defaults'])
  const model = objectAt(config, 'agents', 'defaults', 'model')
  model.primary = reference
  if (stale.some(part => part !== 'primary')) model.fallbacks = defaultFallbacksOf(account, config, providers)
  ensureGatewayMode(config)
}

/** Somebody else, or an earlier version, may have written the default account's entry without its model. */
export function listDefaultModel(config: OpenClawConfig, providers: Providers): void {
  const account = providers.accounts.find(({ isDefault }) => isDefault)
  const key = account && runtimeKeyOf(account)
  const entry = key && findObject(config, 'models', 'providers', key)
  // There may be no default model, or somebody has chosen another provider's.
  if (!entry || modelIdOf(key, defaultModelOf(config)) === undefined) return
  listOf(entry.models).push(...unlistedModelsOf(entry, account, providers))
}

/**
 * Where OpenAI's provider also takes sign-ins, the runtime would leave its agents to OpenAI's own program: it fetches half a
 * gigabyte for that, waits for the internet at each start until it has it, and the agents have other tools. Somebody may
 * have chosen so.
 */
export function keepOpenAiAgents(config: OpenClawConfig, { accounts }: Providers): void {
  const isShared = getSignedInProvider('openai')?.key === 'openai'
  if (isShared && accounts.some(account => runtimeKeyOf(account) === 'openai'))
    objectAt(openPlugins(config), 'entries', 'codex').enabled ??= false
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
