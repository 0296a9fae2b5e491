import type {
  KeyValidationOptions,
  KeyValidationResult,
  ProviderAccount,
  ProviderDefinition,
} from '#contract/providers'
import type { JsonObject } from '../core/json-object'
import type { GatewayManager } from '../gateway/manager'
import { withConfigLock } from '../runtime-files/config-mutex'
import { ensureProviderDefinitionsLoaded } from './provider-catalogue'
import { PROVIDER_DEFINITIONS } from './provider-definitions'
import { accountAtRuntimeKey, listAccounts } from './provider-listing'
import { readAccount, readAddress } from './provider-records'
import { RuntimeSyncError, syncRuntimeKeys } from './provider-runtime-sync'
import { apiKeyOf, type OAuthSecret } from './provider-secret'
import {
  readProviders,
  removeAccount,
  storeAccount,
  storeDefaultAccountId,
  type Providers,
} from './provider-store'
import { browserSignInOf, hasOwnAddress, keysKnownAs, runtimeKeyOf } from './runtime-provider'
import { validateApiKeyWithProvider } from './validate-key'

export type ProviderService = ReturnType<typeof createProviderService>

/**
 * The user's accounts at model providers. A change is stored first, then written into the runtime's files, which the
 * gateway then reads again.
 */
export function createProviderService(
  gateway: Pick<GatewayManager, 'getStatus' | 'debouncedReload' | 'debouncedRestart'>,
) {
  /** Accounts whose last change hasn't reached the runtime's files, and the runtime keys that it concerns. */
  const behind = new Map<string, string[]>()

  /** Stores a change and writes it into the runtime's files. Others who write these files wait until that is done. */
  async function change(
    accountId: string,
    edit: (known: Providers) => void,
    options: { forgetsKey?: boolean; isFreshSignIn?: boolean } = {},
  ): Promise<Providers> {
    await ensureProviderDefinitionsLoaded()
    return withConfigLock(async () => {
      const former = readProviders()
      edit(former)
      const providers = readProviders()
      const keys = [...(behind.get(accountId) ?? []), ...touchedKeys(accountId, former, providers)]
      const setsDefaultModel = providers.defaultAccountId === accountId
      try {
        await syncRuntimeKeys([...new Set(keys)], former, providers, { ...options, setsDefaultModel })
      } catch (error) {
        behind.set(accountId, keys)
        throw error instanceof RuntimeSyncError ? error : new RuntimeSyncError(error)
      }
      behind.delete(accountId)
      return providers
    })
  }

  /** A stopped gateway is started, unless `onlyIfRunning` says that the change can wait for its next start. */
  function refreshGateway(how: 'reload' | 'restart', reason: string, { onlyIfRunning = false } = {}): void {
    if (onlyIfRunning && gateway.getStatus().state === 'stopped') return
    if (how === 'reload') gateway.debouncedReload(reason)
    else gateway.debouncedRestart(reason)
  }

  /**
   * Replaces an account of the same id. The credential is a key or the tokens of a sign-in; without one, the stored
   * credential stays.
   */
  async function createAccount(
    record: JsonObject,
    credential?: string | OAuthSecret,
  ): Promise<ProviderAccount> {
    const now = new Date().toISOString()
    const account = readAccount({ createdAt: now, updatedAt: now, ...record })
    if (!account) throw new Error('A provider account needs an id and a type of provider')
    const isKey = typeof credential === 'string'
    const providers = await change(
      account.id,
      known => {
        refuseSharedKey(account, known)
        storeWith(account, isKey ? credential.trim() || undefined : credential, known)
      },
      { isFreshSignIn: !isKey && credential !== undefined },
    )
    refreshGateway('reload', `saving provider "${runtimeKeyOf(account)}" config`)
    return get(providers, account.id)
  }

  async function saveAccount(record: JsonObject, apiKey?: string): Promise<void> {
    const isKnown = typeof record.id === 'string' && find(readProviders(), record.id)
    if (isKnown) await updateAccount(isKnown.id, record, apiKey?.trim() || undefined)
    else await createAccount(record, apiKey)
  }

  /** An empty key deletes the stored one. */
  async function updateAccount(
    accountId: string,
    changes: JsonObject = {},
    apiKey?: string,
  ): Promise<{ account: ProviderAccount; noChange?: true }> {
    const stored = get(readProviders(), accountId)
    if (apiKey === undefined && !behind.has(accountId) && !differs(stored, changes)) {
      return { account: stored, noChange: true }
    }
    const forgetsKey = apiKey?.trim() === ''
    const updatedAt = new Date().toISOString()
    const providers = await change(
      accountId,
      known => {
        const current = get(known, accountId)
        const account = readAccount({ ...current, updatedAt, ...changes, id: accountId })
        storeWith(account ?? current, apiKey?.trim(), known)
      },
      { forgetsKey },
    )
    const account = get(providers, accountId)
    const what = `updating provider "${runtimeKeyOf(account)}" config`
    // The gateway's environment holds the deleted key until the gateway is launched again.
    if (forgetsKey) refreshGateway('restart', what, { onlyIfRunning: true })
    else refreshGateway('reload', what)
    return { account }
  }

  async function deleteAccount(accountId: string): Promise<void> {
    if (!find(readProviders(), accountId) && !behind.has(accountId)) return
    await change(accountId, () => removeAccount(accountId))
    refreshGateway('restart', `deleting provider "${accountId}"`)
  }

  async function setDefaultAccount(accountId: string): Promise<{ noChange?: true }> {
    if (readProviders().defaultAccountId === accountId && !behind.has(accountId)) return { noChange: true }
    const account = find(await change(accountId, () => storeDefaultAccountId(accountId)), accountId)
    if (account) {
      const onlyIfRunning = !browserSignInOf(account)
      refreshGateway('reload', `provider switch to "${runtimeKeyOf(account)}"`, { onlyIfRunning })
    }
    return {}
  }

  /** Asks the provider whether it takes a key. `providerId` names an account or a type of provider. */
  function validateKey(
    providerId: string,
    apiKey: string,
    options: Partial<Record<keyof KeyValidationOptions, unknown>> = {},
  ): Promise<KeyValidationResult> {
    const { baseUrl, apiProtocol } = readAddress(options)
    const account = find(readProviders(), providerId)
    const type = account?.vendorId ?? providerId
    return validateApiKeyWithProvider(type, apiKey, {
      baseUrl: baseUrl ?? account?.baseUrl,
      // Without a protocol, OpenRouter's keys are checked at an address made for that.
      apiProtocol: apiProtocol ?? (type === 'openrouter' ? undefined : account?.apiProtocol),
    })
  }

  /** A provider without an account gets one. `accountId` is then its runtime key. */
  async function setApiKey(accountId: string, apiKey: string): Promise<void> {
    const isKnown = find(readProviders(), accountId)
    const account = isKnown ? undefined : accountAtRuntimeKey(accountId)
    if (isKnown) await updateAccount(accountId, {}, apiKey)
    else if (account && apiKey.trim()) await createAccount({ ...account }, apiKey)
  }

  return {
    listVendors: (): readonly ProviderDefinition[] => PROVIDER_DEFINITIONS,
    listAccounts,
    getAccount: (accountId: string): ProviderAccount | null => find(readProviders(), accountId) ?? null,
    getDefaultAccountId: (): string | undefined => readProviders().defaultAccountId,
    getApiKey: (accountId: string): string | null => apiKeyOf(readProviders().secretOf(accountId)) ?? null,
    createAccount,
    saveAccount,
    updateAccount,
    deleteAccount,
    setDefaultAccount,
    setApiKey,
    validateKey,
  }
}

function get(providers: Providers, accountId: string): ProviderAccount {
  const account = find(providers, accountId)
  if (!account) throw new Error('Provider account not found')
  return account
}

function find({ accounts }: Providers, accountId: string): ProviderAccount | undefined {
  return accounts.find(({ id }) => id === accountId)
}

/** Stores the account and its credential together, or neither. An empty text deletes a stored key. */
function storeWith(
  account: ProviderAccount,
  credential: string | OAuthSecret | undefined,
  known: Providers,
): void {
  if (credential === undefined) return storeAccount(account)
  if (typeof credential !== 'string') return storeAccount(account, credential)
  if (credential === '') {
    const isSignedIn = known.secretOf(account.id)?.type === 'oauth'
    // The tokens of a sign-in are no key, and stay.
    return storeAccount(account, isSignedIn ? undefined : null)
  }
  const authMode = account.authMode === 'local' ? 'local' : 'api_key'
  try {
    storeAccount({ ...account, authMode }, { type: 'api_key', apiKey: credential })
  } catch (error) {
    throw new Error('Failed to store API key', { cause: error })
  }
}

/** A custom provider's runtime key holds only two letters of the id's random part: two accounts may get the same. */
function refuseSharedKey(account: ProviderAccount, known: Providers): void {
  if (!hasOwnAddress(account.vendorId) || find(known, account.id)) return
  const key = runtimeKeyOf(account)
  if (known.accounts.some(other => runtimeKeyOf(other) === key)) {
    throw new Error(`Another account has the runtime key "${key}" already`)
  }
}

/** The runtime keys under which the runtime's files may have to hold another account than before, or none. */
function touchedKeys(accountId: string, former: Providers, providers: Providers): string[] {
  const ids = [accountId]
  if (former.defaultAccountId && former.defaultAccountId !== providers.defaultAccountId) {
    ids.push(former.defaultAccountId)
  }
  const keysIn = (known: Providers) => ids.flatMap(id => find(known, id) ?? []).map(runtimeKeyOf)
  const isDeleted = find(former, accountId) && !find(providers, accountId)
  const keys = [...keysIn(former), ...keysIn(providers)]
  // What stands under the provider's other names goes too, or the deleted account would be found again.
  return isDeleted ? [accountId, ...keys.flatMap(keysKnownAs)] : keys
}

const differs = (stored: object, changes: JsonObject) =>
  Object.entries(changes).some(
    ([field, value]) => JSON.stringify(value) !== JSON.stringify((stored as JsonObject)[field]),
  )
