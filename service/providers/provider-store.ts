import type { ProviderAccount } from '#contract/providers'
import { givenText, isJsonObject, ownValue, type JsonObject } from '../core/json-object'
import { lazyJsonStore } from '../core/json-store'
import { readAccount, readLegacyFields } from './provider-records'
import { decryptSecret, encryptSecret, type ProviderSecret } from './provider-secret'

const SCHEMA_VERSION = 2

interface StoredProviders {
  schemaVersion: number
  /** The accounts by their ids. A record that we can't read is kept as it is. */
  providerAccounts: unknown
  /** By account id, encrypted. */
  providerSecrets: unknown
  /** By account id: keys that earlier versions stored unencrypted. */
  apiKeys: unknown
  defaultProviderAccountId: unknown
  /** The accounts of the oldest versions, which `migrate` turns into the present ones. */
  providers: unknown
  defaultProvider: unknown
}

/** All accounts as they were at one moment. */
export interface Providers {
  accounts: ProviderAccount[]
  defaultAccountId: string | undefined
  secretOf: (accountId: string) => ProviderSecret | undefined
}

const openStore = lazyJsonStore<StoredProviders>('pendrix-providers', () => ({
  schemaVersion: 0,
  providers: {},
  providerAccounts: {},
  apiKeys: {},
  providerSecrets: {},
  defaultProvider: null,
  defaultProviderAccountId: null,
}))

export function readProviders(): Providers {
  const stored = readStore()
  const defaultAccountId = givenText(stored.defaultProviderAccountId) ?? givenText(stored.defaultProvider)
  return {
    defaultAccountId,
    accounts: Object.values(recordOf(stored.providerAccounts)).flatMap(value => {
      const account = readAccount(value)
      return account ? [{ ...account, isDefault: account.id === defaultAccountId }] : []
    }),
    secretOf(accountId) {
      const secret = ownValue(recordOf(stored.providerSecrets), accountId)
      if (secret !== undefined) return decryptSecret(secret)
      const apiKey = givenText(ownValue(recordOf(stored.apiKeys), accountId))
      return apiKey === undefined ? undefined : { type: 'api_key', apiKey }
    },
  }
}

/**
 * Stores an account together with its secret, or neither: without the system's secure storage a secret can't be kept.
 * `null` deletes the stored secret, and without one it stays.
 */
export function storeAccount(account: ProviderAccount, secret?: ProviderSecret | null): void {
  const stored = readStore()
  openStore().setMany({
    providerAccounts: { ...recordOf(stored.providerAccounts), [account.id]: account },
    ...(secret !== undefined && changedSecrets(stored, account.id, secret)),
  })
}

export function removeAccount(accountId: string): void {
  const stored = readStore()
  const wasDefault = [stored.defaultProviderAccountId, stored.defaultProvider].includes(accountId)
  openStore().setMany({
    providerAccounts: without(stored.providerAccounts, accountId),
    ...changedSecrets(stored, accountId, null),
    ...(wasDefault && { defaultProviderAccountId: null, defaultProvider: null }),
  })
}

export function storeDefaultAccountId(accountId: string): void {
  openStore().setMany({ defaultProviderAccountId: accountId, defaultProvider: accountId })
}

function changedSecrets(
  { providerSecrets, apiKeys }: StoredProviders,
  accountId: string,
  secret: ProviderSecret | null,
): Partial<StoredProviders> {
  const others = without(providerSecrets, accountId)
  return {
    providerSecrets: secret ? { ...others, [accountId]: encryptSecret(secret) } : others,
    apiKeys: without(apiKeys, accountId),
  }
}

function readStore(): StoredProviders {
  const stored = openStore().all()
  if (stored.schemaVersion >= SCHEMA_VERSION) return stored
  const migrated = migrate(stored)
  openStore().setMany(migrated)
  return migrated
}

/** The oldest versions had one record for each provider, with other field names. */
function migrate(stored: StoredProviders): StoredProviders {
  const former = stored.schemaVersion >= 1 ? {} : recordOf(stored.providers)
  const accounts = Object.entries(former).map(([id, record]) => [id, readLegacyFields(recordOf(record))])
  return {
    ...stored,
    schemaVersion: SCHEMA_VERSION,
    providers: {},
    providerAccounts: { ...Object.fromEntries(accounts), ...recordOf(stored.providerAccounts) },
  }
}

const recordOf = (value: unknown): JsonObject => (isJsonObject(value) ? value : {})

function without(record: unknown, key: string): JsonObject {
  const { [key]: _, ...others } = recordOf(record)
  return others
}
