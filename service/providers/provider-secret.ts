import { safeStorage } from 'electron'
import { reasonText } from '#contract/reasons'
import { isJsonObject, parseJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'

/** The tokens of a sign-in. */
export interface OAuthSecret {
  type: 'oauth'
  accessToken: string
  refreshToken: string
  /** In milliseconds since 1970. */
  expiresAt: number
  email?: string
  /** The id of the user's project at Google, or of the account at OpenAI. */
  subject?: string
}

/** An account's key or tokens. A provider on this computer ("local") takes any text as a key. */
export type ProviderSecret = { type: 'api_key' | 'local'; apiKey: string } | OAuthSecret

export function apiKeyOf(secret: ProviderSecret | undefined): string | undefined {
  return secret && secret.type !== 'oauth' ? secret.apiKey : undefined
}

export const isStorageLocked = (): boolean => !safeStorage.isEncryptionAvailable()

export function requireEncryption(): void {
  if (isStorageLocked()) throw new Error(reasonText('The secure storage is unavailable'))
}

/** Raises where the system has no secure storage: a secret is never written in clear. */
export function encrypt(value: object): string {
  requireEncryption()
  return safeStorage.encryptString(JSON.stringify(value)).toString('base64')
}

/** Undefined when the text can't be read any more. */
export function decrypt(stored: string): JsonObject | undefined {
  try {
    return parseJsonObject(safeStorage.decryptString(Buffer.from(stored, 'base64')))
  } catch (error) {
    logger.error('Failed to retrieve API key:', error)
    return undefined
  }
}

export function readSecret(value: unknown): ProviderSecret | undefined {
  if (!isJsonObject(value)) return undefined
  const { type, apiKey, accessToken, refreshToken, expiresAt, email, subject } = value
  if (type === 'api_key' || type === 'local') {
    return typeof apiKey === 'string' && apiKey ? { type, apiKey } : undefined
  }
  if (type !== 'oauth' || typeof accessToken !== 'string' || typeof refreshToken !== 'string')
    return undefined
  return {
    type,
    accessToken,
    refreshToken,
    expiresAt: typeof expiresAt === 'number' ? expiresAt : 0,
    ...(typeof email === 'string' && { email }),
    ...(typeof subject === 'string' && { subject }),
  }
}

/** Tells newer tokens of the same sign-in from those of somebody who has signed in elsewhere, in the runtime itself. */
export const isRenewed = (secret: ProviderSecret | undefined, copy: ProviderSecret | undefined): boolean =>
  secret?.type === 'oauth' &&
  copy?.type === 'oauth' &&
  copy.expiresAt > secret.expiresAt &&
  (['email', 'subject'] as const).every(name => !secret[name] || !copy[name] || secret[name] === copy[name])

/** Both are tokens of one user, beyond doubt. */
export const hasSameSubject = (secret: ProviderSecret | undefined, copy: ProviderSecret): boolean =>
  secret?.type === 'oauth' &&
  copy.type === 'oauth' &&
  Boolean(copy.subject) &&
  copy.subject === secret.subject
