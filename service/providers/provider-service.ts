import { isDeepStrictEqual } from 'node:util'
import type { KeyValidationOptions, KeyValidationResult, ProviderAccount } from '#contract/providers'
import { errorText } from '#contract/error-text'
import { reasonText } from '#contract/reasons'
import type { JsonObject } from '../core/json-object'
import type { GatewayManager } from '../gateway/manager'
import { withConfigLock } from '../runtime-files/config-mutex'
import { ensureProviderDefinitionsLoaded, listProviderDefinitions } from './provider-catalogue'
import { accountAtRuntimeKey } from './found-accounts'
import { findAccount, hasStoredKey, isStale } from './key-holders'
import { readRuntimeFiles } from './openclaw-providers'
import { importProviders, listAccounts } from './provider-listing'
import { readAccount, readAddress } from './provider-records'
import { changedKeys, readCurrentProviders, writeRuntimeFiles } from './provider-runtime-sync'
import { apiKeyOf, requireEncryption, type OAuthSecret } from './provider-secret'
import { changeProviders, readProviders, storeProviders, type Providers } from './provider-store'
import { browserSignInOf, hasOwnAddress, runtimeKeyOf } from './runtime-provider'
import { settleChange } from './settle-change'
import { validateApiKeyWithProvider } from './validate-key'

export type ProviderService = ReturnType<typeof createProviderService>

/**
 * The user's accounts at model providers. A change is stored first, then written into the runtime's files, which the
 * gateway then reads again.
 */
export function createProviderService(
  gateway: Pick<GatewayManager, 'getStatus' | 'debouncedReload' | 'debouncedRestart'>,
) {
  /**
   * Stores an edit of the accounts and writes it into the runtime's files. Others who write these files wait until that
   * is done.
   */
  async function change(
    accountId: string,
    edit: (known: Providers) => Providers,
    { isSaved = false, hasCredential = false } = {},
  ): Promise<Providers> {
    await ensureProviderDefinitionsLoaded()
    return withConfigLock(async () => {
      // Tokens that the runtime has renewed are nowhere else.
      const hasTokens = readProviders().accounts.some(({ authMode }) => authMode.startsWith('oauth'))
      const found = await readRuntimeFiles({ anew: hasTokens })
      // Somebody's entry may stand where the account will be after the edit.
      importProviders(found, findAccount(edit(readProviders()), accountId))
      const { providers: former, files } = await readCurrentProviders(found)
      const providers = settleChange(former, edit(former), files, { accountId, isSaved, hasCredential })
      storeProviders(providers)
      return writeRuntimeFiles(touchedPart(accountId, former, providers), providers, files)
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
    const given = typeof credential === 'string' ? credential.trim() || undefined : credential
    const edit = (known: Providers) => {
      refuseSharedKey(account, known)
      return withAccount(account, given, known)
    }
    const providers = await change(account.id, edit, { isSaved: true, hasCredential: Boolean(given) })
    refreshGateway('reload', `saving provider "${runtimeKeyOf(account)}" config`)
    return get(providers, account.id)
  }

  async function saveAccount(record: JsonObject, apiKey?: string): Promise<void> {
    const isKnown = typeof record.id === 'string' && findAccount(readProviders(), record.id)
    if (isKnown) await updateAccount(isKnown.id, record, apiKey?.trim() || undefined)
    else await createAccount(record, apiKey)
  }

  /** An empty key deletes the stored one. */
  async function updateAccount(
    accountId: string,
    changes: JsonObject = {},
    apiKey?: string,
  ): Promise<{ account: ProviderAccount; noChange?: true }> {
    const known = readProviders()
    const stored = get(known, accountId)
    if (apiKey === undefined && !isBehind(accountId, known) && !differs(stored, changes)) {
      return { account: stored, noChange: true }
    }
    const forgetsKey = apiKey?.trim() === ''
    const updatedAt = new Date().toISOString()
    const edit = (current: Providers) => {
      const former = get(current, accountId)
      const account = readAccount({ ...former, updatedAt, ...changes, id: accountId })
      return withAccount(account ?? former, apiKey?.trim(), current)
    }
    const hasCredential = Boolean(apiKey?.trim())
    const providers = await change(accountId, edit, { isSaved: true, hasCredential })
    const account = get(providers, accountId)
    const what = `updating provider "${runtimeKeyOf(account)}" config`
    // The gateway's environment holds the deleted key until the gateway is launched again.
    if (forgetsKey) refreshGateway('restart', what, { onlyIfRunning: true })
    else refreshGateway('reload', what)
    return { account }
  }

  async function deleteAccount(accountId: string): Promise<void> {
    const stored = readProviders()
    if (!findAccount(stored, accountId) && !isBehind(accountId, stored)) return
    await change(accountId, known => withoutAccount(accountId, known))
    refreshGateway('restart', `deleting provider "${accountId}"`)
  }

  async function setDefaultAccount(accountId: string): Promise<{ noChange?: true }> {
    const stored = readProviders()
    if (stored.defaultAccountId === accountId && !isBehind(accountId, stored)) return { noChange: true }
    const edit = (known: Providers) => changeProviders(known, { defaultAccountId: accountId })
    const account = findAccount(await change(accountId, edit), accountId)
    if (account) {
      const onlyIfRunning = !browserSignInOf(account)
      refreshGateway('reload', `provider switch to "${runtimeKeyOf(account)}"`, { onlyIfRunning })
    }
    return {}
  }

  /**
   * Asks the provider whether it takes a key. `providerId` names an account or a type of provider; accounts found in the
   * runtime's files may have the id of their type. An empty address stands for the provider's own one, which an account
   * has once its address is removed.
   */
  async function validateKey(
    providerId: string,
    apiKey: string,
    options: Partial<Record<keyof KeyValidationOptions, unknown>> = {},
  ): Promise<KeyValidationResult> {
    const { baseUrl, apiProtocol } = readAddress(options)
    const find = () => (options.isNew === true ? undefined : findAccount(readProviders(), providerId))
    // Somebody may have changed the account's address in the runtime's files.
    if (find()) await takeOverProviders()
    const account = find()
    const type = account?.vendorId ?? providerId
    return validateApiKeyWithProvider(type, apiKey, {
      baseUrl: options.baseUrl === '' ? undefined : (baseUrl ?? account?.baseUrl),
      // Without a protocol, OpenRouter's keys are checked at an address made for that.
      apiProtocol: apiProtocol ?? (type === 'openrouter' ? undefined : account?.apiProtocol),
    })
  }

  /** A provider without an account gets one. `accountId` is then its runtime key. */
  async function setApiKey(accountId: string, apiKey: string): Promise<void> {
    const isKnown = () => findAccount(readProviders(), accountId) !== undefined
    const account = isKnown() || !apiKey.trim() ? undefined : accountAtRuntimeKey(accountId)
    // The runtime's files may know the provider's address.
    if (account) await takeOverProviders(account)
    if (isKnown()) await updateAccount(accountId, {}, apiKey)
    else if (account) await createAccount({ ...account }, apiKey)
  }

  function hasApiKey(accountId: string): boolean {
    const providers = readProviders()
    const account = findAccount(providers, accountId)
    return account !== undefined && hasStoredKey(account, providers)
  }

  return {
    listVendors: listProviderDefinitions,
    listAccounts,
    getAccount: (accountId: string): ProviderAccount | null =>
      findAccount(readProviders(), accountId) ?? null,
    getDefaultAccountId: (): string | undefined => readProviders().defaultAccountId,
    getApiKey: (accountId: string): string | null => apiKeyOf(readProviders().secretOf(accountId)) ?? null,
    hasApiKey,
    createAccount,
    saveAccount,
    updateAccount,
    deleteAccount,
    setDefaultAccount,
    setApiKey,
    validateKey,
  }
}

/** Takes over what others have written about providers into the runtime's files. */
async function takeOverProviders(changed?: ProviderAccount): Promise<void> {
  await ensureProviderDefinitionsLoaded()
  await withConfigLock(async () => importProviders(await readRuntimeFiles(), changed))
}

function get(providers: Providers, accountId: string): ProviderAccount {
  const account = findAccount(providers, accountId)
  if (!account) throw new Error(reasonText('Provider account not found'))
  return account
}

/** Both the account and its credential, or neither. An empty text deletes a stored key; undefined leaves it. */
function withAccount(
  fields: ProviderAccount,
  credential: string | OAuthSecret | undefined,
  known: Providers,
): Providers {
  const { id } = fields
  // Without this, removed headers would stay in the runtime's files as somebody else's.
  const headers = fields.headers ?? (findAccount(known, id)?.headers && {})
  const account = { ...fields, headers }
  const accounts = { [id]: account }
  if (credential === undefined) return changeProviders(known, { accounts })
  if (typeof credential !== 'string')
    return changeProviders(known, { accounts, secrets: { [id]: credential } })
  if (credential === '') {
    // The tokens of a sign-in are no key, and stay. Nobody can tell them apart while the storage is locked.
    requireEncryption()
    const isSignedIn = known.secretOf(id)?.type === 'oauth'
    return changeProviders(known, { accounts, ...(!isSignedIn && { secrets: { [id]: null } }) })
  }
  const authMode = account.authMode === 'local' ? 'local' : 'api_key'
  try {
    return changeProviders(known, {
      accounts: { [id]: { ...account, authMode } },
      secrets: { [id]: { type: 'api_key', apiKey: credential } },
    })
  } catch (cause) {
    throw new Error(reasonText('Failed to store API key: {reason}', { reason: errorText(cause) }), { cause })
  }
}

function withoutAccount(accountId: string, known: Providers): Providers {
  const gone = { [accountId]: null }
  return changeProviders(known, {
    accounts: gone,
    secrets: gone,
    setAside: gone,
    ...(known.defaultAccountId === accountId && { defaultAccountId: null }),
  })
}

/** A custom provider's runtime key holds only two letters of the id's random part: two accounts may get the same. */
function refuseSharedKey(account: ProviderAccount, known: Providers): void {
  if (!hasOwnAddress(account.vendorId) || findAccount(known, account.id)) return
  const key = runtimeKeyOf(account)
  if (known.accounts.some(other => runtimeKeyOf(other) === key)) {
    throw new Error(reasonText('Another account has the runtime key "{key}" already', { key }))
  }
}

/** What a change of this account concerns. Whatever else the files lack is made up for at a launch. */
function touchedPart(accountId: string, former: Providers, providers: Providers) {
  const { runtimeKeys, staleDefaultModel, defaultAccountId } = providers
  const own = Object.keys(runtimeKeys).filter(key => runtimeKeys[key]?.holder === accountId)
  return {
    keys: [...new Set([...own, ...changedKeys(former, providers)])],
    defaultModel:
      defaultAccountId === accountId || !isDeepStrictEqual(staleDefaultModel, former.staleDefaultModel),
  }
}

/** The runtime's files lack something of the account. */
const isBehind = (accountId: string, { runtimeKeys, defaultAccountId, staleDefaultModel }: Providers) =>
  Object.values(runtimeKeys).some(state => state.holder === accountId && isStale(state)) ||
  (defaultAccountId === accountId && staleDefaultModel.length > 0)

const differs = (stored: object, changes: JsonObject) =>
  Object.entries(changes).some(
    ([field, value]) => JSON.stringify(value) !== JSON.stringify((stored as JsonObject)[field]),
  )
