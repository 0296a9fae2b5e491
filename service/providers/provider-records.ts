import type { KeyInfo, LegacyProviderConfig, ProviderAccount, ProviderAuthMode } from '#contract/providers'
import { givenText, isJsonObject, textFieldsOf, type JsonObject } from '../core/json-object'
import { getProviderDefinition } from './provider-catalogue'

const AUTH_MODES: unknown[] = [
  'api_key',
  'oauth_device',
  'oauth_browser',
  'local',
] satisfies ProviderAuthMode[]

/**
 * An account as a request or a file tells it. Fields of another type than they should have are left out;
 * without an id and a type of provider there is no account.
 */
export function readAccount(value: unknown): ProviderAccount | undefined {
  if (!isJsonObject(value)) return undefined
  const id = givenText(value.id)
  const vendorId = givenText(value.vendorId)
  // Under that name records hold what all objects inherit.
  if (!id || !vendorId || [id, vendorId].includes('__proto__')) return undefined
  return {
    id,
    vendorId,
    label: givenText(value.label) ?? getProviderDefinition(vendorId)?.name ?? vendorId,
    authMode: AUTH_MODES.includes(value.authMode)
      ? (value.authMode as ProviderAuthMode)
      : inferAuthMode(vendorId),
    ...readSharedFields(value),
    fallbackAccountIds: texts(value.fallbackAccountIds),
    isDefault: value.isDefault === true,
    metadata: isJsonObject(value.metadata) ? value.metadata : undefined,
  }
}

/** Where an account's provider is reached, and in which language. */
export function readAddress(value: { baseUrl?: unknown; apiProtocol?: unknown }) {
  return { baseUrl: givenText(value.baseUrl), apiProtocol: givenText(value.apiProtocol) }
}

/** What both spellings of an account have in common. */
function readSharedFields(value: JsonObject) {
  return {
    ...readAddress(value),
    headers: isJsonObject(value.headers) ? textFieldsOf(value.headers) : undefined,
    model: givenText(value.model),
    fallbackModels: texts(value.fallbackModels),
    enabled: value.enabled !== false,
    createdAt: givenText(value.createdAt) ?? '',
    updatedAt: givenText(value.updatedAt) ?? '',
  }
}

function inferAuthMode(vendorId: string): ProviderAuthMode {
  return getProviderDefinition(vendorId)?.defaultAuthMode ?? 'api_key'
}

/** Some fields of an account, as the older requests spell them. */
export function readLegacyFields({ name, type, fallbackProviderIds, ...shared }: JsonObject): JsonObject {
  const renamed = { label: name, vendorId: type, fallbackAccountIds: fallbackProviderIds }
  const given = Object.entries(renamed).filter(([, value]) => value !== undefined)
  return { ...shared, ...Object.fromEntries(given) }
}

/** A whole account in that spelling: a field that isn't there has been taken out. */
export function readLegacyRecord(config: JsonObject): JsonObject {
  const optional = ['baseUrl', 'apiProtocol', 'headers', 'model', 'fallbackModels', 'fallbackAccountIds']
  return { ...Object.fromEntries(optional.map(field => [field, null])), ...readLegacyFields(config) }
}

export function toLegacyList(accounts: (ProviderAccount & KeyInfo)[]): (LegacyProviderConfig & KeyInfo)[] {
  return accounts.map(account => {
    const { hasKey, keyMasked } = account
    return { ...providerAccountToConfig(account), hasKey, keyMasked }
  })
}

export function providerAccountToConfig(account: ProviderAccount): LegacyProviderConfig {
  return {
    id: account.id,
    name: account.label,
    type: account.vendorId,
    baseUrl: account.baseUrl,
    apiProtocol: account.apiProtocol,
    headers: account.headers,
    model: account.model,
    fallbackModels: account.fallbackModels,
    fallbackProviderIds: account.fallbackAccountIds,
    enabled: account.enabled,
    createdAt: account.createdAt,
    updatedAt: account.updatedAt,
  }
}

const texts = (value: unknown) =>
  Array.isArray(value) ? value.filter(item => typeof item === 'string') : undefined
