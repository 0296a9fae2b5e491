import { join } from 'node:path'
import { isFolderName } from '../core/folders'
import {
  assignGiven,
  findObject,
  isJsonObject,
  objectAt,
  objectsIn,
  ownValue,
  type JsonObject,
} from '../core/json-object'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { editRuntimeFile, readRuntimeFileOrEmpty } from '../runtime-files/openclaw-config'
import type { ProviderSecret } from './provider-secret'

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

/** Only programs write these files, so a broken one holds nothing that a user would mend. */
const BEGUN_ANEW = { beginsAnew: true }

/** Changes the credentials that each agent shows the providers. */
export async function editAuthProfiles(
  agentIds: string[],
  change: (document: JsonObject) => void,
  options = BEGUN_ANEW,
): Promise<void> {
  await forEvery(agentIds, id => editRuntimeFile(pathOf(id, 'auth-profiles.json'), change, options))
}

/** Changes which providers and models each agent knows. */
export async function editAgentModels(
  agentIds: string[],
  change: (document: JsonObject, agentId: string) => void,
): Promise<void> {
  await forEvery(agentIds, id =>
    editRuntimeFile(pathOf(id, 'models.json'), document => change(document, id), BEGUN_ANEW),
  )
}

export async function readAuthProfiles(agentId: string): Promise<JsonObject[]> {
  const document = isFolderName(agentId)
    ? await readRuntimeFileOrEmpty(pathOf(agentId, 'auth-profiles.json'))
    : {}
  return Object.values(findObject(document, 'profiles') ?? {}).filter(isJsonObject)
}

export function putAuthProfile(document: JsonObject, profile: AuthProfile): void {
  const { provider } = profile
  const id = `${provider}:default`
  document.version ||= 1
  objectAt(document, 'profiles')[id] = profile
  const order = objectAt(document, 'order')
  const ids = ownValue(order, provider)
  if (!Array.isArray(ids)) order[provider] = [id]
  else if (!ids.includes(id)) order[provider] = [...(ids as unknown[]), id]
  objectAt(document, 'lastGood')[provider] = id
}

export function removeAuthProfiles(document: JsonObject, isGone: (profile: JsonObject) => boolean): void {
  const profiles = findObject(document, 'profiles') ?? {}
  const gone = Object.keys(profiles).filter(id => isGone(findObject(profiles, id) ?? {}))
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

/** When one agent's file is broken, those of the other agents are changed all the same. */
async function forEvery(agentIds: string[], edit: (agentId: string) => Promise<unknown>): Promise<void> {
  const failures: unknown[] = []
  for (const agentId of agentIds.filter(isFolderName)) {
    await edit(agentId).catch((error: unknown) => failures.push(error))
  }
  if (failures.length > 0) throw failures[0]
}

function pathOf(agentId: string, file: string): string {
  return join(getOpenClawConfigDir(), 'agents', agentId, 'agent', file)
}
