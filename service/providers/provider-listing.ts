import type { KeyInfo, ProviderAccount } from '#contract/providers'
import type { JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { warnOnce } from '../core/warn-once'
import { withConfigLock } from '../runtime-files/config-mutex'
import { readRuntimeProviders, type RuntimeProviders } from './openclaw-providers'
import { ensureProviderDefinitionsLoaded, getProviderDefinition } from './provider-catalogue'
import { PROVIDER_DEFINITIONS } from './provider-definitions'
import { readAccount } from './provider-records'
import { apiKeyOf } from './provider-secret'
import { readProviders, storeAccount, type Providers } from './provider-store'
import { providerEntryOf, runtimeKeyOf } from './runtime-provider'

/**
 * The accounts whose providers the runtime uses. A provider that somebody else has written into the runtime's files
 * gets an account first.
 */
export async function listAccounts(): Promise<(ProviderAccount & KeyInfo)[]> {
  await ensureProviderDefinitionsLoaded()
  let { providers, shown, found } = await compareWithRuntime()
  if (found.length > 0) {
    // Compared again under the lock: a change that was under way may have removed what was found.
    await withConfigLock(async () => storeFound((await compareWithRuntime()).found))
    ;({ providers, shown } = await compareWithRuntime())
  }
  for (const { id } of providers.accounts.filter(account => !shown.includes(account))) {
    warnOnce(`[provider-sync] Hiding stale provider account "${id}" (not in OpenClaw config)`)
  }
  return shown.map(account => {
    const apiKey = apiKeyOf(providers.secretOf(account.id))
    return { ...account, hasKey: Boolean(apiKey), keyMasked: maskApiKey(apiKey) }
  })
}

function maskApiKey(apiKey = ''): string | null {
  if (apiKey.length <= 12) return '*'.repeat(apiKey.length) || null
  return apiKey.slice(0, 4) + '*'.repeat(apiKey.length - 8) + apiKey.slice(-4)
}

interface Found {
  account: ProviderAccount
  apiKey: string | undefined
}

async function compareWithRuntime(): Promise<{
  providers: Providers
  shown: ProviderAccount[]
  found: Found[]
}> {
  const runtime = await readRuntimeProviders()
  const providers = readProviders()
  const shown = providers.accounts.filter(account => isInUse(account, runtime, providers))
  return { providers, shown, found: accountsToImport(runtime, providers.accounts, shown) }
}

/**
 * False when somebody has taken the account's provider out of the runtime's files. An account without a key may have
 * nothing in these files, and can't be missing there.
 */
function isInUse(account: ProviderAccount, { active }: RuntimeProviders, providers: Providers): boolean {
  const secret = providers.secretOf(account.id)
  const names = [account.vendorId, account.id, runtimeKeyOf(account)]
  return names.some(name => active.has(name)) || (!secret && !providerEntryOf(account, secret))
}

function accountsToImport(
  { entries, defaultModel, apiKeys }: RuntimeProviders,
  stored: ProviderAccount[],
  shown: ProviderAccount[],
): Found[] {
  const taken = new Set(stored.flatMap(account => [account.id, runtimeKeyOf(account)]))
  const vendors = new Set(shown.map(({ vendorId }) => vendorId))
  return [...entries].flatMap(([key, entry]) => {
    const apiKey = apiKeys.get(key)
    const model = defaultModel.startsWith(`${key}/`) ? defaultModel : undefined
    const account = accountAtRuntimeKey(key, { ...entry, model, authMode: apiKey && 'api_key' })
    return account && !taken.has(key) && !vendors.has(account.vendorId) ? [{ account, apiKey }] : []
  })
}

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
    model: known.model ?? definition?.defaultModelId,
    metadata: isOffered ? undefined : { runtimeKey: key },
    createdAt: now,
    updatedAt: now,
  })
}

/** An account that can't be stored is found again when the accounts are listed the next time. */
function storeFound(found: Found[]): void {
  for (const { account, apiKey } of found) {
    try {
      storeWithKey(account, apiKey)
      logger.info(`[provider-sync] Imported the provider "${account.id}" from openclaw.json`)
    } catch (error) {
      logger.warn(`[provider-sync] The provider "${account.id}" can't be imported:`, error)
    }
  }
}

/** Where the key can't be encrypted, the account is stored without it: the runtime's files still hold the key. */
function storeWithKey(account: ProviderAccount, apiKey: string | undefined): void {
  if (apiKey === undefined) return storeAccount(account)
  try {
    storeAccount(account, { type: 'api_key', apiKey })
  } catch {
    storeAccount(account)
  }
}
