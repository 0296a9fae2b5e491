import { randomUUID } from 'node:crypto'
import type { KeyInfo, ProviderAccount } from '#contract/providers'
import { findObject, givenText, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { warnOnce } from '../core/warn-once'
import { withConfigLock } from '../runtime-files/config-mutex'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { settleEarlierAccounts } from './earlier-accounts'
import { ownedBy } from './earlier-keys'
import { accountAtRuntimeKey, withFound, type Found } from './found-accounts'
import {
  accountsAt,
  hasSecret,
  hasStoredKey,
  holderOf,
  newDefaultOf,
  stateOf,
  waitsForDeletion,
} from './key-holders'
import {
  isGone,
  readableConfig,
  readRuntimeFiles,
  runtimeProvidersIn,
  type RuntimeFiles,
} from './openclaw-providers'
import { ensureProviderDefinitionsLoaded } from './provider-catalogue'
import { apiKeyOf } from './provider-secret'
import {
  changeProviders,
  readProviders,
  storeProviders,
  type KeyState,
  type Providers,
} from './provider-store'
import {
  browserSignInOf,
  hasOwnAddress,
  keysKnownAs,
  namesOf,
  providerEntryOf,
  runtimeKeyOf,
} from './runtime-provider'

/**
 * The accounts whose providers the runtime uses. A provider that somebody else has written into the runtime's files
 * gets an account first, and the one whose model is the runtime's default becomes the default account.
 */
export async function listAccounts(): Promise<(ProviderAccount & KeyInfo)[]> {
  await ensureProviderDefinitionsLoaded()
  let comparison = compareWithRuntime(await readRuntimeFiles())
  if (hasNews(comparison)) {
    // Compared again under the lock: a change that was under way may have removed what was found.
    await withConfigLock(async () => takeOver(compareWithRuntime(await readRuntimeFiles())))
    comparison = compareWithRuntime(await readRuntimeFiles())
  }
  const { config, providers, shown } = comparison
  for (const { id } of providers.accounts.filter(account => !shown.includes(account))) {
    warnOnce(`[provider-sync] Hiding stale provider account "${id}" (not in OpenClaw config)`)
  }
  return shown.map(account => {
    const apiKey = apiKeyOf(providers.secretOf(account.id)) ?? keyByHand(account, config, providers)
    const hasKey = Boolean(apiKey) || hasStoredKey(account, providers)
    return { ...account, hasKey, keyMasked: maskApiKey(apiKey) }
  })
}

/**
 * The key that somebody has written into `openclaw.json` for an account without one. It is set aside while another
 * account is in use.
 */
function keyByHand(
  account: ProviderAccount,
  config: OpenClawConfig,
  providers: Providers,
): string | undefined {
  if (hasSecret(account, providers)) return undefined
  const key = runtimeKeyOf(account)
  const isInUse = holderOf(key, providers) === account
  const entry = isInUse ? findObject(config, 'models', 'providers', key) : setAsideEntryOf(account, providers)
  const written = entry?.apiKey
  const isOurs = written === providerEntryOf(account, undefined)?.apiKey
  return isOurs ? undefined : givenText(written)
}

/** Undefined also while the system's secure storage is unavailable. */
function setAsideEntryOf({ id }: ProviderAccount, providers: Providers): JsonObject | undefined {
  try {
    return providers.setAsideOf(id).entry
  } catch {
    return undefined
  }
}

function maskApiKey(apiKey = ''): string | null {
  if (apiKey.length <= 12) return '*'.repeat(apiKey.length) || null
  return apiKey.slice(0, 4) + '*'.repeat(apiKey.length - 8) + apiKey.slice(-4)
}

/** An account with the new address of its provider. */
interface Moved {
  account: ProviderAccount
  state: KeyState
}

interface Comparison {
  config: OpenClawConfig
  providers: Providers
  /** Accounts of an earlier version have only now been settled. */
  isUpgraded: boolean
  shown: ProviderAccount[]
  found: Found[]
  moved: Moved[]
  newDefault: ProviderAccount | undefined
}

/**
 * Takes over what others have written about providers into the runtime's files, before a change of the accounts reaches
 * these. `changed` is the account as it will be. Callers hold the files' lock.
 */
export function importProviders(files: RuntimeFiles, changed: ProviderAccount | undefined): void {
  if (files.config instanceof Error) return
  const comparison = compareWithRuntime(files, changed)
  if (hasNews(comparison)) takeOver(comparison)
}

const hasNews = ({ isUpgraded, found, moved, newDefault }: Comparison): boolean =>
  isUpgraded || found.length > 0 || moved.length > 0 || newDefault !== undefined

function compareWithRuntime(files: RuntimeFiles, changed?: ProviderAccount): Comparison {
  const config = readableConfig(files)
  const stored = readProviders()
  const providers = settleEarlierAccounts(stored, files)
  const isUpgraded = providers !== stored
  const shown = providers.accounts.filter(account => !isGone(account, files, providers))
  const found = accountsToImport(files, providers, shown, changed)
  const moved = providers.accounts.flatMap(account => moveAccount(account, files, providers))
  const newDefault = newDefaultOf(providers, config)
  return { config, providers, isUpgraded, shown, found, moved, newDefault }
}

/**
 * An account whose id is its runtime key stands for what `openclaw.json` says there, so it follows when somebody changes
 * the provider's address in the file. The agents' own files still have the former one.
 */
function moveAccount(account: ProviderAccount, files: RuntimeFiles, providers: Providers): Moved[] {
  const { id, metadata } = account
  const state = stateOf(id, account, providers)
  const isItsEntry = runtimeKeyOf(account) === id && holderOf(id, providers) === account
  // Tokens are only for the provider's own address.
  if (!isItsEntry || state.entry !== 'written' || browserSignInOf(account)) return []
  const entry = findObject(readableConfig(files), 'models', 'providers', id)
  const own = providerEntryOf(account, providers.secretOf(id))
  const baseUrl = follow(account.baseUrl, own?.baseUrl, entry?.baseUrl)
  const apiProtocol = follow(account.apiProtocol, own?.api, entry?.api)
  if (baseUrl === account.baseUrl && apiProtocol === account.apiProtocol) return []
  // An earlier version, which noted no runtime key, has left there the address that was saved last, whichever account's it is.
  const others = accountsAt(id, providers).filter(other => other !== account)
  const isLeft = !metadata?.runtimeKey && ownedBy(others, providers)({ baseUrl })
  if (isLeft && baseUrl !== account.baseUrl) return []
  return [{ account: { ...account, baseUrl, apiProtocol }, state: { ...state, staleModels: files.agentIds } }]
}

/** `said` is a field of the account, `ours` what we make of it in the file, and `found` what stands there. */
function follow(said: string | undefined, ours: string | undefined, found: unknown): string | undefined {
  // What the account leaves to the catalogue may have been written by an earlier version, with another catalogue.
  const isCatalogues = said === undefined && ours !== undefined
  return isCatalogues || found === ours ? said : (givenText(found) ?? said)
}

/** Credentials of agents that `openclaw.json` no longer names make no accounts. */
export function accountsToImport(
  files: RuntimeFiles,
  providers: Providers,
  shown: ProviderAccount[],
  changed: ProviderAccount | undefined,
): Found[] {
  const { entries, defaultModel, apiKeys } = runtimeProvidersIn(files, files.listedIds)
  const ids = providers.accounts.map(({ id }) => id)
  // An earlier version may have left a copy of a found provider's entry under the runtime key made from the id.
  const keys = providers.accounts.flatMap(account =>
    hasOwnAddress(account.vendorId) ? namesOf(account) : runtimeKeyOf(account),
  )
  const vendors = shown.map(({ vendorId }) => vendorId)
  const claimedKey = changed && runtimeKeyOf(changed)
  return [...entries].flatMap(([key, entry]) => {
    const apiKey = apiKeys.get(key)
    const model = defaultModel.startsWith(`${key}/`) ? defaultModel : undefined
    const account = accountAtRuntimeKey(key, { ...entry, model, authMode: apiKey && 'api_key' })
    const isTaken = keys.includes(key) || keysKnownAs(key).some(name => waitsForDeletion(name, providers))
    if (!account || isTaken) return []
    // An entry without settings and key only tells of a browser sign-in, which has a runtime key of its own.
    const isClaimed = claimedKey === key && (apiKey || Object.keys(entry).length > 0)
    if (!isClaimed && (ids.includes(key) || vendors.includes(account.vendorId))) return []
    const id = ids.includes(key) ? `${key}-${randomUUID()}` : key
    // The account that is being saved is the newer one.
    const updatedAt = changed?.updatedAt ?? account.updatedAt
    return [{ account: { ...account, id, updatedAt }, apiKey }]
  })
}

/** Accounts that can't be stored are found again when the accounts are listed the next time. */
function takeOver({ config, providers, found, moved }: Comparison): void {
  const changes = {
    accounts: Object.fromEntries(moved.map(({ account }) => [account.id, account])),
    runtimeKeys: Object.fromEntries(moved.map(({ account, state }) => [account.id, state])),
  }
  const known = found.reduce(withFound, changeProviders(providers, changes))
  const newDefault = newDefaultOf(known, config)
  try {
    storeProviders(newDefault ? changeProviders(known, { defaultAccountId: newDefault.id }) : known)
    for (const { account } of found) {
      logger.info(`[provider-sync] Imported the provider "${account.id}" from openclaw.json`)
    }
  } catch (error) {
    logger.warn("[provider-sync] The runtime's providers can't be imported:", error)
  }
}
