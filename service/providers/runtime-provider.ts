import type { CatalogModel, ProviderAccount } from '#contract/providers'
import { ownValue, type JsonObject } from '../core/json-object'
import { getProviderConfig, getProviderDefaultModel, getSignedInProvider } from './provider-catalogue'
import { apiKeyOf, isStorageLocked, type ProviderSecret } from './provider-secret'
import type { Providers } from './provider-store'
import { SIGNED_IN_PROVIDERS } from './signed-in-providers'

const MINIMAX_KEY = 'minimax-portal'
/** Written in the place of a key, it makes the runtime use the tokens of the sign-in. */
const MINIMAX_OAUTH = 'minimax-oauth'

/** Accounts of these types may have different addresses, so each has a runtime key of its own. */
const MULTI_INSTANCE_PROVIDER_TYPES = ['custom', 'ollama']

/** What the runtime's configuration says about a provider. */
export interface ProviderEntry {
  baseUrl: string
  api: string
  /** The environment variable that carries the key; never the key itself. */
  apiKey?: string
  headers?: Record<string, string>
  /** True sends the key as a bearer token. Null removes a stored `true`. */
  authHeader?: true | null
}

/** The runtime key of an account that is used with an API key: the provider's name in the runtime's files. */
export function getOpenClawProviderKey(type: string, accountId: string): string {
  if (type === 'minimax-portal-cn') return MINIMAX_KEY
  if (!hasOwnAddress(type)) return type
  const isKeyItself = accountId.startsWith(`${type}-`) && /^[^-]{8}$/.test(accountId.slice(type.length + 1))
  return isKeyItself ? accountId : `${type}-${accountId.replaceAll('-', '').slice(0, 8)}`
}

export function hasOwnAddress(type: string): boolean {
  return MULTI_INSTANCE_PROVIDER_TYPES.includes(type)
}

/** The runtime key of any account: its provider's name in the runtime's files. */
export function runtimeKeyOf(account: ProviderAccount): string {
  const { id, vendorId, metadata } = account
  // The account was found in the runtime's files, where its provider has a name already.
  if (typeof metadata?.runtimeKey === 'string') return metadata.runtimeKey
  return browserSignInOf(account)?.key ?? getOpenClawProviderKey(vendorId, id)
}

/** The type of provider that belongs to the runtime key of a browser sign-in. Other runtime keys stay as they are. */
export function plainKeyOf(key: string): string {
  return Object.keys(SIGNED_IN_PROVIDERS).find(type => SIGNED_IN_PROVIDERS[type]?.key === key) ?? key
}

export function keysKnownAs(plainKey: string): string[] {
  return [plainKey, ownValue(SIGNED_IN_PROVIDERS, plainKey)?.key ?? plainKey]
}

/** Every name under which the runtime's files may hold something of an account, or of the entry that it was made for. */
export function namesOf(account: ProviderAccount): string[] {
  const { id, vendorId } = account
  const key = runtimeKeyOf(account)
  return hasOwnAddress(vendorId) ? [key, id, getOpenClawProviderKey(vendorId, id)] : keysKnownAs(key)
}

export const browserSignInOf = ({ authMode, vendorId }: ProviderAccount) =>
  authMode === 'oauth_browser' ? getSignedInProvider(vendorId) : undefined

/** The reference of the model that an account uses: the account's runtime key, a slash and the model's id. */
export function getProviderModelRef(account: ProviderAccount): string | undefined {
  const model =
    account.model ?? browserSignInOf(account)?.defaultModel ?? getProviderDefaultModel(account.vendorId)
  return model === undefined ? undefined : modelRef(runtimeKeyOf(account), model)
}

/** The models to use when the first one fails: the account's own, then those of other accounts. */
export function getProviderFallbackModelRefs(account: ProviderAccount, { accounts }: Providers): string[] {
  const key = runtimeKeyOf(account)
  const own = (account.fallbackModels ?? []).map(model => model.trim()).filter(Boolean)
  const others = (account.fallbackAccountIds ?? []).flatMap(id => {
    const other = id === account.id ? undefined : accounts.find(candidate => candidate.id === id)
    return (other && getProviderModelRef(other)) ?? []
  })
  return [...new Set([...own.map(model => modelRef(key, model)), ...others])]
}

function modelRef(key: string, model: string): string {
  return model.startsWith(`${key}/`) ? model : `${key}/${model}`
}

/** The model's id in a reference; undefined when the reference has another runtime key. */
export function modelIdOf(key: string, reference: string | undefined): string | undefined {
  return reference?.startsWith(`${key}/`) ? reference.slice(key.length + 1) : undefined
}

/**
 * How the runtime reaches an account's provider. Undefined for a provider that the runtime knows by itself, and for an
 * account that lacks an address or a protocol.
 */
export function providerEntryOf(
  account: ProviderAccount,
  secret: ProviderSecret | undefined,
): ProviderEntry | undefined {
  if (browserSignInOf(account)) return undefined
  const standard = getProviderConfig(account.vendorId)
  const api = account.apiProtocol ?? (hasOwnAddress(account.vendorId) ? 'openai-completions' : standard?.api)
  const address = account.baseUrl ?? standard?.baseUrl
  if (!api || !address) return undefined
  const baseUrl = normalizeProviderBaseUrl(account.vendorId, address, api)
  if (isSignedInAtMinimax(account, secret)) {
    return { baseUrl, api: 'anthropic-messages', apiKey: MINIMAX_OAUTH, authHeader: true }
  }
  return {
    baseUrl,
    api,
    apiKey: standard?.apiKeyEnv || undefined,
    headers: account.headers ?? standard?.headers,
    // A former sign-in may have left `true` in the file.
    authHeader: isMinimax(account) ? null : undefined,
  }
}

/** What the catalogue tells about a provider's models holds only at the provider's own address. */
export function knownModelsOf(account: ProviderAccount, { baseUrl, api }: JsonObject): CatalogModel[] {
  const standard = getProviderConfig(account.vendorId)
  if (!standard || api !== standard.api) return []
  const isStandard = baseUrl === normalizeProviderBaseUrl(account.vendorId, standard.baseUrl, api)
  return (isStandard && standard.models) || []
}

/** MiniMax takes a key or a sign-in: an account without a stored key has signed in. A locked key can't be read. */
function isSignedInAtMinimax(account: ProviderAccount, secret: ProviderSecret | undefined): boolean {
  if (!isMinimax(account) || apiKeyOf(secret) !== undefined) return false
  return account.authMode !== 'api_key' || !isStorageLocked()
}

export function isMinimax({ vendorId }: ProviderAccount): boolean {
  return getOpenClawProviderKey(vendorId, '') === MINIMAX_KEY
}

/** For these accounts the runtime takes the key from each agent's `models.json`, not from the agent's credentials. */
export const takesKeyFromModels = (account: ProviderAccount): boolean =>
  hasOwnAddress(account.vendorId) || isMinimax(account)

/** Users often copy the address of a single request from a provider's documents. These endings are cut off. */
const REQUEST_PATHS: Record<string, RegExp> = {
  'openai-responses': /\/responses?$/i,
  'openai-completions': /\/chat\/completions$/i,
  'anthropic-messages': /(\/v1)?\/messages$/i,
}

export function normalizeProviderBaseUrl(type: string, baseUrl: string, api = ''): string {
  const address = baseUrl.trim().replace(/\/+$/, '')
  if (getOpenClawProviderKey(type, '') === MINIMAX_KEY) {
    return `${address.replace(/(\/anthropic)?(\/v1)?$/, '')}/anthropic`
  }
  return hasOwnAddress(type) ? address.replace(ownValue(REQUEST_PATHS, api) ?? '', '') : address
}
