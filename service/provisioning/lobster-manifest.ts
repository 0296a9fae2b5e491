import { join } from 'node:path'
import { MAIN_AGENT_ID } from '#contract/agents'
import { foldersOf } from '../agents-channels/agents-snapshot'
import { isFolderName } from '../core/folders'
import { objectsIn, textOf, trimmedText, type JsonObject } from '../core/json-object'
import type { AgentEntry } from '../runtime-files/agents'

/** A preset agent that comes with the application. */
export interface ResolvedLobster {
  id: string
  /** The agent's entry in the runtime's configuration. */
  agent: AgentEntry & { name: string; workspace: string; agentDir: string; default: boolean }
  /** The template of its workspace. */
  workspaceSource: string
  /** Changes of the runtime's configuration that it needs. */
  openclawPatch?: string
}

/** The preset agents that are switched on. Paths in the manifest begin at its own folder. */
export function normalizeLobsters(sourceRoot: string, { lobsters }: JsonObject): ResolvedLobster[] {
  const enabled = objectsIn(lobsters)
    .filter(spec => spec.enabled !== false)
    .map(spec => {
      const id = trimmedText(spec.id)
      return { spec, id, agentId: trimmedText(spec.targetAgentId) || id }
    })
    .filter(({ id, agentId }) => id && isFolderName(agentId))
  const standard =
    enabled.find(({ spec }) => spec.default) ??
    enabled.find(({ agentId }) => agentId === MAIN_AGENT_ID) ??
    enabled[0]

  return enabled.map(({ spec, id, agentId }) => {
    const folders = { workspace: spec.workspaceTarget, agentDir: spec.agentDirTarget }
    const patch = textOf(spec.openclawPatch)
    return {
      id,
      agent: {
        id: agentId,
        name: trimmedText(spec.name) || id,
        ...foldersOf({}, { id: agentId, ...folders }),
        default: agentId === standard?.agentId,
      },
      workspaceSource: join(sourceRoot, textOf(spec.workspaceSource) || `lobsters/${id}/workspace`),
      ...(patch && { openclawPatch: join(sourceRoot, patch) }),
    }
  })
}
