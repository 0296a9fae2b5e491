import { join } from 'node:path'
import { assignGiven, findObject, objectAt, objectsIn, type JsonObject } from '../core/json-object'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { editRuntimeFile, hasRuntimeFile, readRuntimeFile } from '../runtime-files/openclaw-config'
import { BrokenFileError } from '../runtime-files/shared-file'

/** Only programs write these files, so a broken one holds nothing that a user would mend. */
const BEGUN_ANEW = { beginsAnew: true }

/** What an agent's `models.json` says about a provider. */
export interface AgentModelProviderEntry {
  baseUrl: string
  api: string
  /** The one model of the provider that the agent uses. */
  modelId: string | undefined
  /** Only for providers whose key the runtime doesn't take from the agent's credentials. */
  apiKey?: string
  authHeader?: true | null
}

/** Changes which providers and models an agent knows. */
export async function editAgentModels(
  agentId: string,
  change: (document: JsonObject) => void,
): Promise<void> {
  await editRuntimeFile(pathOf(agentId), change, BEGUN_ANEW)
}

/** The agents whose `models.json` is missing or holds no valid JSON. */
export async function agentsWithoutModels(agentIds: string[]): Promise<string[]> {
  const states = agentIds.map(async id => ({ id, isThere: await hasRuntimeFile(pathOf(id)) }))
  return (await Promise.all(states)).flatMap(({ id, isThere }) => (isThere ? [] : [id]))
}

/** What an agent's `models.json` says about the providers, by their runtime keys; undefined when it can't be read. */
export async function readAgentModels(agentId: string): Promise<JsonObject | undefined> {
  try {
    return findObject(await readRuntimeFile(pathOf(agentId)), 'providers') ?? {}
  } catch (error) {
    return error instanceof BrokenFileError ? {} : undefined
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

const pathOf = (agentId: string) => join(getOpenClawConfigDir(), 'agents', agentId, 'agent', 'models.json')
