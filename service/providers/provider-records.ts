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
 * Reads an account from a request or a file. Fields of a wrong type are left out. Undefined when the id or the type of
 * provider is missing.
 */
export function readAccount(value: unknown): ProviderAccount | undefined {
  if (!isJsonObject(value)) return undefined
  const id = givenText(value.id)
  const vendorId = givenText(value.vendorId)
  // An account stored under this name would change what all objects inherit.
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

/** The provider's address, and the protocol that it speaks. */
export function readAddress(value: { baseUrl?: unknown; apiProtocol?: unknown }) {
  return { baseUrl: givenText(value.baseUrl), apiProtocol: givenText(value.apiProtocol) }
}

/** The fields that have the same names in the older requests. */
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

/** Gives an account's fields from an older request their present names. */
export function readLegacyFields({ name, type, fallbackProviderIds, ...shared }: JsonObject): JsonObject {
  const renamed = { label: name, vendorId: type, fallbackAccountIds: fallbackProviderIds }
  const given = Object.entries(renamed).filter(([, value]) => value !== undefined)
  return { ...shared, ...Object.fromEntries(given) }
}

/** Reads a whole account from an older request. An optional field that is missing was removed, so it becomes null. */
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
