import { MAIN_AGENT_ID } from '#contract/agents'
import { listAgentEntries } from '../agents-channels/agents-snapshot'
import { isJsonObject, objectAt, type JsonObject } from '../core/json-object'
import { replaceAgents } from '../runtime-files/agents'
import type { ResolvedLobster } from './lobster-manifest'

/** Parts of the configuration that preset agents can't change: the user and the application's settings decide them. */
const PROTECTED_TOP_LEVEL_KEYS = ['auth', 'browser', 'channels', 'gateway', 'plugins', 'session']

/** Changes the runtime's configuration as a preset agent asks. Lists are replaced, and null removes a value. */
export function applyPatch(config: JsonObject, { skills, ...patch }: JsonObject): void {
  for (const key of PROTECTED_TOP_LEVEL_KEYS) delete patch[key]
  if (isJsonObject(skills)) {
    const { entries: _protected, ...others } = skills
    patch.skills = others
  }
  deepMerge(config, patch)
}

function deepMerge(target: JsonObject, patch: JsonObject): void {
  for (const [key, value] of Object.entries(patch)) {
    if (isJsonObject(value)) deepMerge(objectAt(target, key), value)
    else if (value === null) delete target[key]
    else target[key] = value
  }
}

/** Adds the preset agents to the runtime's, and removes former ones that no longer come with the application. */
export async function upsertManagedAgents(
  config: JsonObject,
  lobsters: readonly ResolvedLobster[],
  formerIds: readonly string[],
): Promise<void> {
  // The main agent always stays, since chats and keys depend on it.
  const staying = new Set([MAIN_AGENT_ID, ...lobsters.map(({ agent }) => agent.id)])
  const removed = new Set<unknown>(formerIds.filter(id => !staying.has(id)))

  const present = listAgentEntries(config).filter(({ id }) => !removed.has(id))
  const entries = new Map(present.map(entry => [entry.id, entry]))
  for (const { agent } of lobsters) entries.set(agent.id, { ...entries.get(agent.id), ...agent })
  const list = [...entries.values()]
  const standard =
    lobsters.find(({ agent }) => agent.default)?.agent.id ??
    list.find(entry => entry.default)?.id ??
    list[0]?.id
  await replaceAgents(
    config,
    list.map(entry => ({ ...entry, default: entry.id === standard })),
  )

  const main = lobsters.findLast(({ agent }) => agent.id === MAIN_AGENT_ID)
  const defaults = objectAt(config, 'agents', 'defaults')
  if (main) defaults.workspace = main.agent.workspace

  if (!Array.isArray(config.bindings)) return
  const kept = config.bindings.filter(binding => !isJsonObject(binding) || !removed.has(binding.agentId))
  if (kept.length > 0) config.bindings = kept
  else if (config.bindings.length > 0) delete config.bindings
}
