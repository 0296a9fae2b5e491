import { findObject, isJsonObject, listOf, textOf } from '../core/json-object'
import type { OpenClawConfig } from './openclaw-config'

/** Where an agent is named that does what no other one is bound to. */
const POSTS = [['agents', 'defaults', 'systemAgent'], ['agents', 'defaults', 'heartbeat'], ['talk']]

/**
 * Takes away what is meant for agents that aren't there. The runtime refuses a configuration with such a binding, and
 * its doctor is of no help.
 */
export function forgetMissingAgents(config: OpenClawConfig, presentIds: readonly string[]): void {
  // An agent that is named "Sales Team" may be bound as "sales-team".
  const normalize = (agentId: unknown) =>
    textOf(agentId)
      .trim()
      .toLowerCase()
      .replaceAll(/[^\w-]+/g, '-')
  const ids = new Set(['', ...presentIds.map(normalize)])
  const isPresent = (agentId: unknown) => ids.has(normalize(agentId))

  if (Array.isArray(config.bindings)) {
    config.bindings = config.bindings.filter(binding => isPresent(findObject(binding)?.agentId))
  }
  for (const post of POSTS) {
    const holder = findObject(config, ...post)
    if (!isPresent(holder?.agentId)) delete holder?.agentId
  }
  // A group of agents is a list, or holds one.
  for (const group of Object.values(findObject(config, 'broadcast') ?? {})) {
    const members = listOf(isJsonObject(group) ? group.agents : group)
    members.splice(0, members.length, ...members.filter(isPresent))
  }
}
