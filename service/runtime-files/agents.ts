import { MAIN_AGENT_ID } from '#contract/agents'
import { readOpenClawConfig, type OpenClawConfig } from './openclaw-config'
import { findObject, isJsonObject, objectsIn, trimmedText, type JsonObject } from '../core/json-object'

/** An agent as `openclaw.json` lists it, with every key we don't know. */
export type AgentEntry = JsonObject & { id: string }

/** The agents that the configuration lists. Without a list the runtime still has one agent, "main". */
export function agentEntriesOf({ agents }: OpenClawConfig): AgentEntry[] {
  return objectsIn(findObject(agents)?.list).filter(
    (entry): entry is AgentEntry => typeof entry.id === 'string' && entry.id.trim() !== '',
  )
}

export async function listConfiguredAgentIds(): Promise<string[]> {
  return agentIdsOf(await readOpenClawConfig())
}

export function agentIdsOf(config: OpenClawConfig): string[] {
  const ids = new Set(agentEntriesOf(config).map(({ id }) => id.trim()))
  return ids.size > 0 ? [...ids] : [MAIN_AGENT_ID]
}

/** The configuration holds a model as a text, or in a record together with its fallbacks. */
export function modelReferenceOf(model: unknown): string {
  return trimmedText(isJsonObject(model) ? model.primary : model)
}
