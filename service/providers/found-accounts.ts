import type { ProviderAccount } from '#contract/providers'
import { givenText, objectsIn, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { accountsAt, defaultOf, hasSecret } from './key-holders'
import { runtimeProvidersIn, type RuntimeFiles, type RuntimeProviders } from './openclaw-providers'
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
  // With the key before it, since the model's own name may begin like that too.
  const listed = givenText(objectsIn(known.models)[0]?.id)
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
    model: known.model ?? definition?.defaultModelId ?? (listed && `${key}/${listed}`),
    // The runtime key of an account with an address of its own would be made from its id.
    metadata: isOffered && !hasOwnAddress(key) ? undefined : { runtimeKey: key },
    createdAt: now,
    updatedAt: now,
  })
}

export interface Found {
  account: ProviderAccount
  apiKey: string | undefined
}

/** Where the key can't be encrypted, the account is stored without it: the runtime's files still hold the key. */
export function withFound(providers: Providers, { account, apiKey }: Found): Providers {
  const accounts = { [account.id]: account }
  try {
    if (apiKey) {
      return changeProviders(providers, { accounts, secrets: { [account.id]: { type: 'api_key', apiKey } } })
    }
  } catch (error) {
    logger.warn(`[provider-sync] The key of "${account.id}" stays in the runtime's files:`, error)
  }
  return changeProviders(providers, { accounts })
}

/**
 * Earlier versions noted the name of a provider that they had found in the runtime's files only as its account's id. The
 * runtime key that is made from the id leads past that provider, so its name becomes the account's runtime key.
 */
export function withRuntimeKeys(providers: Providers, files: RuntimeFiles): Providers {
  if (files.config instanceof Error) return providers
  const written = runtimeProvidersIn(files, files.listedIds)
  const former = providers.accounts.filter(account => isNamedByItsId(account, written, providers))
  if (former.length === 0) return providers
  const found = former.map((account): Found => {
    const { id, metadata } = account
    const entry = accountAtRuntimeKey(id, written.entries.get(id))
    // The protocol wasn't noted at all. Without it, the usual one would come into the entry with the next key.
    const apiProtocol = account.apiProtocol ?? entry?.apiProtocol
    const model = account.model ?? entry?.model
    // Somebody may have changed the address there, and the key that was found belongs to it.
    const baseUrl = entry?.baseUrl ?? account.baseUrl
    return {
      account: { ...account, baseUrl, apiProtocol, model, metadata: { ...metadata, runtimeKey: id } },
      apiKey: hasSecret(account, providers) ? undefined : written.apiKeys.get(id),
    }
  })
  const next = found.reduce(withFound, providers)
  // The default account's models may stand there under the former keys, which lead nowhere.
  const present = defaultOf(providers)
  const isInUse = present && modelIdOf(runtimeKeyOf(present), written.defaultModel) !== undefined
  return isInUse ? settleDefaultModel(providers, next, files) : next
}

function isNamedByItsId(
  account: ProviderAccount,
  { entries, apiKeys }: RuntimeProviders,
  providers: Providers,
): boolean {
  const { id, vendorId, baseUrl } = account
  const key = runtimeKeyOf(account)
  const found = entries.get(id)
  if (!found || !hasOwnAddress(vendorId) || key === id) return false
  const isAtSameAddress = found.baseUrl === baseUrl
  // Credentials alone are of no use to an account with an address of its own.
  const hasOther = Object.keys(entries.get(key) ?? {}).length > 0
  // A key that was saved for another address must not reach this one.
  if (hasSecret(account, providers)) return isAtSameAddress && !hasOther
  // Ids that begin alike lead to the same runtime key. What stands there may be another account's, with its key.
  if (!hasOther || accountsAt(key, providers).length > 1) return true
  // Earlier versions gave the account an entry of its own as soon as the user renamed it or made it the default. The key
  // that somebody has written stayed behind, so such a copy counts only with another key or address.
  const hasKey = (name: string) => Boolean(entries.get(name)?.apiKey) || apiKeys.has(name)
  return isAtSameAddress && hasKey(id) && !hasKey(key)
}
