import { findObject, objectAt, ownValue, type JsonObject } from '../core/json-object'
import { readSecret, type ProviderSecret } from './provider-secret'

/** What the agents hold at one moment. */
export interface Credentials {
  /** The agents that have credentials or should have some. */
  agentIds: string[]
  /** By agent, then by the names that the runtime gives them. Agents whose credentials can't be read are missing. */
  profiles: Map<string, JsonObject>
  /** The agents whose credentials are no valid JSON, and begin anew. */
  brokenIds: string[]
}

export interface CredentialEdit {
  agentIds: string[]
  change: (document: JsonObject) => void
}

/** The credentials of one provider, as the runtime reads them: unencrypted, where only the user can read. */
type AuthProfile = { provider: string } & (
  | { type: 'api_key'; key: string }
  | { type: 'oauth'; access: string; refresh: string; expires: number; email?: string; projectId?: string }
)

export function authProfileOf(provider: string, secret: ProviderSecret): AuthProfile {
  if (secret.type !== 'oauth') return { type: 'api_key', provider, key: secret.apiKey }
  const { accessToken, refreshToken, expiresAt, email, subject } = secret
  return {
    type: 'oauth',
    provider,
    access: accessToken,
    refresh: refreshToken,
    expires: expiresAt,
    ...(email && { email }),
    ...(subject && { projectId: subject }),
  }
}

/** The credentials in a profile, undefined when it holds none that we know. */
export function secretIn(profile: JsonObject | undefined): ProviderSecret | undefined {
  if (!profile) return undefined
  const { type, key, access, refresh, expires, email, projectId } = profile
  return readSecret({
    type,
    apiKey: key,
    accessToken: access,
    refreshToken: refresh,
    expiresAt: expires,
    email,
    subject: projectId,
  })
}

/** The profile that the application writes for a provider. The runtime renews its tokens. */
export const profileIdOf = (provider: string) => `${provider}:default`

export function putAuthProfile(document: JsonObject, profile: AuthProfile): void {
  const { provider } = profile
  const id = profileIdOf(provider)
  document.version ||= 1
  objectAt(document, 'profiles')[id] = profile
  const order = objectAt(document, 'order')
  const ids = ownValue(order, provider)
  if (!Array.isArray(ids)) order[provider] = [id]
  else if (!ids.includes(id)) order[provider] = [...(ids as unknown[]), id]
  objectAt(document, 'lastGood')[provider] = id
}

export function removeAuthProfiles(
  document: JsonObject,
  isGone: (id: string, profile: JsonObject) => boolean,
): void {
  const profiles = findObject(document, 'profiles') ?? {}
  const gone = Object.keys(profiles).filter(id => isGone(id, findObject(profiles, id) ?? {}))
  for (const id of gone) delete profiles[id]

  const order = findObject(document, 'order') ?? {}
  for (const [provider, ids] of Object.entries(order)) {
    if (!Array.isArray(ids) || !ids.some(id => gone.includes(id as string))) continue
    order[provider] = ids.filter(id => !gone.includes(id as string))
    if (ids.every(id => gone.includes(id as string))) delete order[provider]
  }
  const lastGood = findObject(document, 'lastGood') ?? {}
  for (const [provider, id] of Object.entries(lastGood)) {
    if (gone.includes(id as string)) delete lastGood[provider]
  }
}
