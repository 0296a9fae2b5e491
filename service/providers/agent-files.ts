import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { assignGiven, findObject, objectAt, objectsIn, ownValue, type JsonObject } from '../core/json-object'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { editRuntimeFile, hasRuntimeFile, readRuntimeFile } from '../runtime-files/openclaw-config'
import { BrokenFileError } from '../runtime-files/shared-file'
import { authProfilesPath } from './credential-store'
import { readSecret, type ProviderSecret } from './provider-secret'

/** Only programs write these files, so a broken one holds nothing that a user would mend. */
const BEGUN_ANEW = { beginsAnew: true }

/** The credentials of one provider, as the runtime reads them: unencrypted, in files that only the user can read. */
type AuthProfile = { provider: string } & (
  | { type: 'api_key'; key: string }
  | { type: 'oauth'; access: string; refresh: string; expires: number; email?: string; projectId?: string }
)

/** What an agent's `models.json` says about a provider. */
export interface AgentModelProviderEntry {
  baseUrl: string
  api: string
  /** The one model of the provider that the agent uses. */
  modelId: string | undefined
  /** Only for providers whose key the runtime doesn't take from `auth-profiles.json`. */
  apiKey?: string
  authHeader?: true | null
}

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

/** Changes the credentials that an agent shows the providers. */
export async function editAuthProfiles(
  agentId: string,
  change: (document: JsonObject) => void,
): Promise<void> {
  await editRuntimeFile(authProfilesPath(agentId), change, BEGUN_ANEW)
}

/** Changes which providers and models an agent knows. */
export async function editAgentModels(
  agentId: string,
  change: (document: JsonObject) => void,
): Promise<void> {
  await editRuntimeFile(pathOf(agentId, 'models.json'), change, BEGUN_ANEW)
}

export const hasAuthProfiles = (agentId: string) => existsSync(authProfilesPath(agentId))

/** The agents whose `models.json` is missing or holds no valid JSON. */
export async function agentsWithoutModels(agentIds: string[]): Promise<string[]> {
  const states = agentIds.map(async id => ({ id, isThere: await hasRuntimeFile(pathOf(id, 'models.json')) }))
  return (await Promise.all(states)).flatMap(({ id, isThere }) => (isThere ? [] : [id]))
}

/** An agent's profiles by their ids. Raises when the file can't be read. */
export async function readAuthProfiles(agentId: string): Promise<JsonObject> {
  const document = await readRuntimeFile(authProfilesPath(agentId))
  return findObject(document, 'profiles') ?? {}
}

/** What an agent's `models.json` says about the providers, by their runtime keys; undefined when it can't be read. */
export async function readAgentModels(agentId: string): Promise<JsonObject | undefined> {
  try {
    return findObject(await readRuntimeFile(pathOf(agentId, 'models.json')), 'providers') ?? {}
  } catch (error) {
    return error instanceof BrokenFileError ? {} : undefined
  }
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

/** A model that is listed already keeps what the runtime has noted about it. */
export function putAgentModelProvider(
  document: JsonObject,
  provider: string,
  { modelId, ...entry }: AgentModelProviderEntry,
): void {
  const stored = objectAt(document, 'providers', provider)
  assignGiven(stored, entry)
  if (modelId === undefined) return
  const known = objectsIn(stored.models)
  stored.models = [{ ...known.find(({ id }) => id === modelId), id: modelId, name: modelId }]
}

function pathOf(agentId: string, file: string): string {
  return join(getOpenClawConfigDir(), 'agents', agentId, 'agent', file)
}
