import type { ProviderAccount } from '#contract/providers'
import { objectsIn, type JsonObject } from '../core/json-object'
import { accountAtRuntimeKey, withFound } from './found-accounts'
import { accountsAt, defaultOf, hasSecret, lacksEntry, nothingWritten, stateOf } from './key-holders'
import { runtimeProvidersIn, type RuntimeFiles } from './openclaw-providers'
import { changeProviders, type KeyState, type Providers } from './provider-store'
import { hasOwnAddress, modelIdOf, runtimeKeyOf } from './runtime-provider'
import { settleDefaultModel } from './settle-change'

/**
 * An earlier version made accounts for the providers that it found in the runtime's files, and noted a provider's name only
 * as its account's id. What the user then changed went into a second entry, under the runtime key made from that id. The
 * version also found entries that it had written itself, and so made copies of accounts.
 *
 * Each of these accounts is settled for good as soon as the found entry can be read:
 * - With a key or an address of its own, it keeps the second entry.
 * - Without, it goes if it is a copy.
 * - Otherwise it stands for the found entry.
 */
export function settleEarlierAccounts(providers: Providers, files: RuntimeFiles): Providers {
  if (files.config instanceof Error) return providers
  const { entries, apiKeys, defaultModel } = runtimeProvidersIn(files, files.listedIds)
  const present = defaultOf(providers)
  const isInUse = present && modelIdOf(runtimeKeyOf(present), defaultModel) !== undefined
  let next = providers
  for (const account of providers.accounts) {
    const { id, vendorId, createdAt, updatedAt, metadata } = account
    const entry = entries.get(id)
    const found = accountAtRuntimeKey(id, entry)
    if (!entry || !found || metadata?.runtimeKey) continue
    // That version gave such an account one time for both, and a new `updatedAt` only with a change that the user saved.
    // Without one, another address is somebody else's in the file.
    const isMoved = updatedAt !== createdAt && account.baseUrl !== found.baseUrl
    const hasOwn = hasSecret(account, providers) || isMoved
    const original = accountsAt(id, providers).find(other => other.vendorId !== vendorId)
    if (original && !hasOwn) {
      // Where the file has another provider's model, that provider's account becomes the default.
      if (account.isDefault) next = changeProviders(next, { defaultAccountId: isInUse ? original.id : null })
      next = withoutCopy(next, { ...account, model: ownNameOf(account, entry) }, original.id, files)
    } else if (hasOwnAddress(vendorId) && runtimeKeyOf(account) !== id) {
      next = hasOwn
        ? withSecondEntry(next, account, entry, providers, files)
        : withFound(next, { account: atFoundEntry(account, found, entry), apiKey: apiKeys.get(id) })
    }
  }
  return next !== providers && isInUse ? settleDefaultModel(providers, next, files) : next
}

/**
 * The original takes the copy's place among the fallbacks of others. Where it has become the default in the copy's place, it
 * also goes on with the copy's model and fallbacks.
 */
function withoutCopy(
  providers: Providers,
  copy: ProviderAccount,
  originalId: string,
  files: RuntimeFiles,
): Providers {
  const accounts: Record<string, ProviderAccount | null> = {}
  for (const account of providers.accounts) {
    const isHeir = copy.isDefault && account.isDefault
    if (!isHeir && !account.fallbackAccountIds?.includes(copy.id)) continue
    const chosen = isHeir ? { ...account, ...choicesOf(copy) } : account
    const others = chosen.fallbackAccountIds?.map(id => (id === copy.id ? originalId : id))
    const fallbackAccountIds = others && [...new Set(others)].filter(id => id !== account.id)
    accounts[account.id] = { ...chosen, fallbackAccountIds }
  }
  const key = runtimeKeyOf(copy)
  const next = changeProviders(providers, { accounts: { ...accounts, [copy.id]: null } })
  if (accountsAt(key, next).length > 0) return next
  // What the copy has left in the runtime's files goes too, or it would be found again.
  return changeProviders(next, { runtimeKeys: { [key]: nothingWritten(copy, files) } })
}

/** The model and the fallbacks of an account, as far as it has some. */
function choicesOf({ model, fallbackModels, fallbackAccountIds }: ProviderAccount): Partial<ProviderAccount> {
  const choices = Object.entries({ model, fallbackModels, fallbackAccountIds })
  return Object.fromEntries(choices.filter(([, value]) => value?.length))
}

function withSecondEntry(
  providers: Providers,
  account: ProviderAccount,
  entry: JsonObject,
  former: Providers,
  files: RuntimeFiles,
): Providers {
  const { id, vendorId, baseUrl, model, metadata } = account
  const key = runtimeKeyOf(account)
  // Ids that begin alike have led to the same entry. It says what was saved last, so each account gets a new one.
  const isShared = accountsAt(key, former).length > 1
  const runtimeKey = isShared ? `${vendorId}-${id}` : key
  const name = baseUrl === entry.baseUrl ? ownNameOf(account, entry) : model
  const state = stateOf(key, account, former)
  // An entry that somebody has taken out stays away.
  const lacksName = state.entry === 'written' && !lacksEntry(account, files, former)
  const known: KeyState = lacksName ? { ...state, entry: 'models' } : state
  return changeProviders(providers, {
    accounts: { [id]: { ...account, model: name, metadata: { ...metadata, runtimeKey } } },
    runtimeKeys: { [runtimeKey]: isShared ? nothingWritten(account, files) : known },
  })
}

function atFoundEntry(account: ProviderAccount, found: ProviderAccount, entry: JsonObject): ProviderAccount {
  const name = ownNameOf(account, entry)
  return {
    ...account,
    // Somebody may have changed the address in the file, and the key that stands there belongs to it.
    baseUrl: found.baseUrl ?? account.baseUrl,
    apiProtocol: found.apiProtocol ?? account.apiProtocol,
    model: name ? `${account.id}/${name}` : found.model,
    metadata: { ...account.metadata, runtimeKey: account.id },
  }
}

/** The earlier version put the found provider's name before the model's, which may begin like that itself. */
function ownNameOf({ id, model }: ProviderAccount, { models }: JsonObject): string | undefined {
  const isListed = objectsIn(models).some(listed => listed.id === model)
  return isListed ? model : (modelIdOf(id, model) ?? model)
}
