import type { ProviderAccount } from '#contract/providers'
import { findObject, objectsIn, type JsonObject } from '../core/json-object'
import { accountsAt, defaultOf, hasSecret } from './key-holders'
import { defaultModelOf, type RuntimeFiles } from './openclaw-providers'
import { getProviderDefinition } from './provider-catalogue'
import { PROVIDER_DEFINITIONS } from './provider-definitions'
import { readAccount } from './provider-records'
import { changeProviders, type Providers } from './provider-store'
import { hasOwnAddress, modelIdOf, runtimeKeyOf } from './runtime-provider'
import { settleDefaultModel } from './settle-change'

/** The account that stands for what the runtime's files hold under a key. */
export function accountAtRuntimeKey(key: string, known: JsonObject = {}): ProviderAccount | undefined {
  const definition = getProviderDefinition(key)
  const isOffered = key !== 'custom' && PROVIDER_DEFINITIONS.some(({ id }) => id === key)
  const now = new Date().toISOString()
  return readAccount({
    id: key,
    vendorId: isOffered ? key : 'custom',
    label: definition?.name ?? key.charAt(0).toUpperCase() + key.slice(1),
    authMode: known.authMode ?? definition?.defaultAuthMode,
    baseUrl: known.baseUrl ?? definition?.providerConfig?.baseUrl,
    apiProtocol: known.api ?? definition?.providerConfig?.api,
    headers: known.headers,
    // Without a model the account could be chosen as the default one, and the runtime would stay with another.
    model: known.model ?? definition?.defaultModelId ?? objectsIn(known.models)[0]?.id,
    // The runtime key of an account with an address of its own would be made from its id.
    metadata: isOffered && !hasOwnAddress(key) ? undefined : { runtimeKey: key },
    createdAt: now,
    updatedAt: now,
  })
}

/**
 * Earlier versions noted the name of a provider that they had found in `openclaw.json` only as its account's id. The
 * runtime key that is made from the id leads past that provider, so its name becomes the account's runtime key.
 */
export function withRuntimeKeys(providers: Providers, files: RuntimeFiles): Providers {
  const { config } = files
  if (config instanceof Error) return providers
  const entries = findObject(config, 'models', 'providers') ?? {}
  const found = providers.accounts.filter(account => isNamedByItsId(account, entries, providers))
  if (found.length === 0) return providers
  const named = found.map((account): [string, ProviderAccount] => {
    const { id, metadata } = account
    const entry = accountAtRuntimeKey(id, findObject(entries, id))
    // The protocol wasn't noted at all. Without it, the usual one would come into the entry with the next key.
    const apiProtocol = account.apiProtocol ?? entry?.apiProtocol
    const model = account.model ?? entry?.model
    return [id, { ...account, apiProtocol, model, metadata: { ...metadata, runtimeKey: id } }]
  })
  const next = changeProviders(providers, { accounts: Object.fromEntries(named) })
  // The default account's models may stand there under the former keys, which lead nowhere.
  const present = defaultOf(providers)
  const isInUse = present && modelIdOf(runtimeKeyOf(present), defaultModelOf(config)) !== undefined
  return isInUse ? settleDefaultModel(providers, next, files) : next
}

function isNamedByItsId(account: ProviderAccount, entries: JsonObject, providers: Providers): boolean {
  const { id, vendorId, baseUrl } = account
  const key = runtimeKeyOf(account)
  const found = findObject(entries, id)
  if (!found || !hasOwnAddress(vendorId) || key === id) return false
  const isAtSameAddress = found.baseUrl === baseUrl
  const other = findObject(entries, key)
  // A key that was saved for another address must not reach this one.
  if (hasSecret(account, providers)) return isAtSameAddress && !other
  // Ids that begin alike lead to the same runtime key. What stands there may be another account's, with its key.
  if (!other || accountsAt(key, providers).length > 1) return true
  // Earlier versions gave the account an entry of its own as soon as the user renamed it or made it the default. The key
  // that somebody has written stayed behind, so such a copy counts only with another key or address.
  return isAtSameAddress && Boolean(found.apiKey) && !other.apiKey
}
