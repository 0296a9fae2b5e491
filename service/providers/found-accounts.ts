import type { ProviderAccount } from '#contract/providers'
import { givenText, objectsIn, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { getProviderDefinition } from './provider-catalogue'
import { PROVIDER_DEFINITIONS } from './provider-definitions'
import { readAccount } from './provider-records'
import { changeProviders, type Providers } from './provider-store'
import { getOpenClawProviderKey, hasOwnAddress } from './runtime-provider'

/** The account that stands for what the runtime's files hold under a key. */
export function accountAtRuntimeKey(key: string, known: JsonObject = {}): ProviderAccount | undefined {
  const definition = getProviderDefinition(key)
  const isOffered = key !== 'custom' && PROVIDER_DEFINITIONS.some(({ id }) => id === key)
  const vendorId = isOffered ? key : 'custom'
  // With the key before it, since the model's own name may begin like that too.
  const listed = givenText(objectsIn(known.models)[0]?.id)
  const now = new Date().toISOString()
  return readAccount({
    id: key,
    vendorId,
    label: definition?.name ?? key.charAt(0).toUpperCase() + key.slice(1),
    authMode: known.authMode ?? definition?.defaultAuthMode,
    baseUrl: known.baseUrl ?? definition?.providerConfig?.baseUrl,
    apiProtocol: known.api ?? definition?.providerConfig?.api,
    headers: known.headers,
    // Without a model the account could be chosen as the default one, and the runtime would stay with another.
    model: known.model ?? definition?.defaultModelId ?? (listed && `${key}/${listed}`),
    // Without it, the account would count as one of an earlier version, and perhaps as a copy.
    metadata: { runtimeKey: hasOwnAddress(vendorId) ? key : getOpenClawProviderKey(vendorId, key) },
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
