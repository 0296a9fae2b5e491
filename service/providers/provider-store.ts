import type { ProviderAccount } from '#contract/providers'
import { assignGiven, givenText, isJsonObject, listOf, ownValue, type JsonObject } from '../core/json-object'
import { lazyJsonStore } from '../core/json-store'
import { logger } from '../core/logger'
import { readAccount, readLegacyFields } from './provider-records'
import {
  decrypt,
  encrypt,
  isStorageLocked,
  readSecret,
  requireEncryption,
  type ProviderSecret,
} from './provider-secret'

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
  runtimeKeys: unknown
  /** By account id, encrypted. */
  setAside: unknown
  staleDefaultModel: unknown
}

/**
 * What a key's entry in `openclaw.json` lacks of the holder's account, each including those before it: nothing, a model,
 * headers, the address with its key. Or the entry is a former holder's and has to give way.
 */
export const ENTRY_STATES = ['written', 'models', 'headers', 'changed', 'former'] as const
export type EntryState = (typeof ENTRY_STATES)[number]

/** What the runtime's files hold under one runtime key. */
export interface KeyState {
  /** The id of the account to which all of it belongs. When the account is gone, the files are still to be emptied. */
  holder: string
  /** The agents that don't have the holder's credentials yet, but former ones. */
  staleAgents: string[]
  /** The agents whose `models.json` may still have a former address or key. */
  staleModels: string[]
  entry: EntryState
}

/** What stood in `openclaw.json` for an account when another one took its place. */
export interface SetAside {
  /** Its provider's entry, if it held more than we would write. */
  entry?: JsonObject | undefined
  /** The models to use when the default model fails, if somebody else has chosen them. */
  fallbacks?: unknown[] | undefined
}

/**
 * Parts of the default model in `openclaw.json` that aren't the default account's yet. A list names the account's former
 * fallbacks: only these give way to its present ones.
 */
type StaleDefaultModel = ('primary' | 'fallbacks' | string[])[]

/** All accounts as they were at one moment, and what is known of the runtime's files. */
export interface Providers {
  accounts: ProviderAccount[]
  defaultAccountId: string | undefined
  secretOf: (accountId: string) => ProviderSecret | undefined
  /** The account has a secret that can't be read while the system's secure storage is unavailable. */
  isLocked: (accountId: string) => boolean
  /** By runtime key. */
  runtimeKeys: Record<string, KeyState>
  staleDefaultModel: StaleDefaultModel
  /** Raises while the system's secure storage is unavailable, unless there is nothing. */
  setAsideOf: (accountId: string) => SetAside
  stored: StoredProviders
}

/** Records by their ids or keys; null removes one. */
interface Changes {
  accounts?: Record<string, ProviderAccount | null>
  secrets?: Record<string, ProviderSecret | null>
  setAside?: Record<string, SetAside | null>
  runtimeKeys?: Record<string, KeyState | null>
  defaultAccountId?: string | null
  staleDefaultModel?: StaleDefaultModel
}

const openStore = lazyJsonStore<StoredProviders>('pendrix-providers', () => ({
  schemaVersion: 0,
  providers: {},
  providerAccounts: {},
  apiKeys: {},
  providerSecrets: {},
  defaultProvider: null,
  defaultProviderAccountId: null,
  runtimeKeys: {},
  setAside: {},
  staleDefaultModel: [],
}))

export function readProviders(): Providers {
  const stored = openStore().all()
  if (stored.schemaVersion >= SCHEMA_VERSION) return providersIn(stored)
  const migrated = migrate(stored)
  try {
    openStore().setMany(migrated)
  } catch (error) {
    logger.error('The accounts stay in the form of an earlier version until their next change:', error)
  }
  return providersIn(migrated)
}

/**
 * The accounts with these changes, of which nothing is stored yet. Raises where a secret would have to be kept without
 * the system's secure storage.
 */
export function changeProviders({ stored }: Providers, changes: Changes): Providers {
  const { accounts, secrets, setAside, runtimeKeys, defaultAccountId, staleDefaultModel } = changes
  return providersIn({
    ...stored,
    ...(accounts && { providerAccounts: changed(stored.providerAccounts, accounts) }),
    ...(secrets && {
      providerSecrets: changed(stored.providerSecrets, encrypted(secrets)),
      apiKeys: changed(stored.apiKeys, Object.fromEntries(Object.keys(secrets).map(id => [id, null]))),
    }),
    ...(setAside && { setAside: changed(stored.setAside, encrypted(setAside)) }),
    ...(runtimeKeys && { runtimeKeys: changed(stored.runtimeKeys, runtimeKeys) }),
    ...(defaultAccountId !== undefined && {
      defaultProviderAccountId: defaultAccountId,
      defaultProvider: defaultAccountId,
    }),
    ...(staleDefaultModel && { staleDefaultModel }),
  })
}

/** Stores everything at once, or nothing. Callers hold the lock of the runtime's files from reading to storing. */
export function storeProviders({ stored }: Providers): void {
  openStore().setMany(stored)
}

function providersIn(stored: StoredProviders): Providers {
  const defaultAccountId = givenText(stored.defaultProviderAccountId) ?? givenText(stored.defaultProvider)
  return {
    stored,
    defaultAccountId,
    accounts: Object.values(recordOf(stored.providerAccounts)).flatMap(value => {
      const account = readAccount(value)
      return account ? [{ ...account, isDefault: account.id === defaultAccountId }] : []
    }),
    secretOf(accountId) {
      const secret = ownValue(recordOf(stored.providerSecrets), accountId)
      // Earlier versions stored some secrets unencrypted.
      if (secret !== undefined) return readSecret(typeof secret === 'string' ? decrypt(secret) : secret)
      const apiKey = givenText(ownValue(recordOf(stored.apiKeys), accountId))
      return apiKey === undefined ? undefined : { type: 'api_key', apiKey }
    },
    isLocked: accountId =>
      typeof ownValue(recordOf(stored.providerSecrets), accountId) === 'string' && isStorageLocked(),
    runtimeKeys: keyStatesIn(recordOf(stored.runtimeKeys)),
    staleDefaultModel: listOf(stored.staleDefaultModel) as StaleDefaultModel,
    setAsideOf(accountId) {
      const found = ownValue(recordOf(stored.setAside), accountId)
      if (typeof found !== 'string') return {}
      requireEncryption()
      return decrypt(found) ?? {}
    },
  }
}

/** Without a prototype: somebody may have given a provider the name of something that objects inherit. */
function keyStatesIn(record: JsonObject): Record<string, KeyState> {
  const states = Object.entries(record).flatMap(([key, value]) =>
    // Earlier versions had one list for both files of an agent.
    isKeyState(value)
      ? [[key, { ...value, staleModels: listOf(value.staleModels ?? value.staleAgents) }]]
      : [],
  )
  return Object.assign(Object.create(null) as Record<string, KeyState>, Object.fromEntries(states))
}

const isKeyState = (value: unknown): value is KeyState =>
  isJsonObject(value) && typeof value.holder === 'string' && Array.isArray(value.staleAgents)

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

function changed(record: unknown, changes: object): JsonObject {
  const copy = { ...recordOf(record) }
  assignGiven(copy, changes)
  return copy
}

const encrypted = (records: Record<string, object | null>) =>
  Object.fromEntries(Object.entries(records).map(([id, value]) => [id, value && encrypt(value)]))
