import { MAIN_AGENT_ID } from '#contract/agents'
import { reasonText } from '#contract/reasons'
import { runScript } from '../core/run-script'
import { getOpenClawEntryPath } from './folders'
import { forgetMissingAgents } from './missing-agents'
import { includesOthers, readOpenClawConfig, type OpenClawConfig } from './openclaw-config'
import { refuseOtherForm } from './other-form'
import {
  findObject,
  isJsonObject,
  listOf,
  objectAt,
  parseJsonObject,
  textOf,
  trimmedText,
  type JsonObject,
} from '../core/json-object'

/*
 * The runtime keeps its agents by their ids, in `agents.entries`, and refuses a list of them, `agents.list`, beside that.
 * Earlier versions know the list alone. A list that they have left is turned into entries by the runtime itself.
 */

const SCHEMA_TIMEOUT_MS = 30_000

/** An agent as `openclaw.json` describes it, with every key we don't know. */
export type AgentEntry = JsonObject & {
  id: string
  /** Marks the agent that answers whatever is bound to nobody. */
  default?: unknown
}

/** The agents that the configuration names. If there are none, the runtime still has one, "main". */
export function agentEntriesOf(config: OpenClawConfig): AgentEntry[] {
  const agents = findObject(config, 'agents')
  const entries = findObject(agents, 'entries')
  if (!entries) return listOf(agents?.list).filter(isAgentEntry)
  const ids = Object.keys(entries).filter(id => isJsonObject(entries[id]))
  const isSole = ids.length === 1
  const standard = isSole ? ids[0] : findObject(agents, 'defaults', 'systemAgent')?.agentId
  return ids.map(id => {
    const entry: AgentEntry = { id, ...findObject(entries, id) }
    // Named, because the runtime would take another one as soon as there are more agents, or fewer.
    entry.workspace =
      textOf(entry.workspace) || (isSole ? sharedWorkspaceOf(config) : ownWorkspaceOf(config, id))
    if (id === standard) entry.default = true
    return entry
  })
}

/** Where the main agent works, or the only one, unless it names a workspace. */
export function sharedWorkspaceOf(config: OpenClawConfig): string {
  return textOf(findObject(config, 'agents', 'defaults')?.workspace) || '~/.openclaw/workspace'
}

/** Where each of several agents works that names no workspace, if they are kept by their ids. */
function ownWorkspaceOf(config: OpenClawConfig, id: string): string {
  const shared = textOf(findObject(config, 'agents', 'defaults')?.workspace)
  return `${shared ? `${shared}/` : '~/.openclaw/workspace-'}${id.toLowerCase()}`
}

/** Whether another file may name agents, too. */
export const includesAgents = (config: OpenClawConfig): boolean => includesOthers(config, 'agents', 'entries')

/** Replaces the agents that the configuration names. */
export async function replaceAgents(config: OpenClawConfig, entries: AgentEntry[]): Promise<void> {
  if (includesAgents(config)) {
    throw new TypeError(
      reasonText('"{section}" in openclaw.json includes another file', { section: 'agents' }),
    )
  }
  refuseOtherForm(config, ['agents', 'entries'])
  refuseOtherForm(config, ['agents', 'list'], 'a list')
  const agents = objectAt(config, 'agents')
  if (await areKeyed(agents)) keyAgents(config, entries)
  else agents.list = entries
}

async function areKeyed({ entries, list }: JsonObject): Promise<boolean> {
  return isJsonObject(entries) || (listOf(list).length === 0 && (await keepsAgentsByIds()))
}

/**
 * Asks the runtime which keys the configuration may have, which takes a second: only a file that names no agents doesn't
 * tell by itself. Without an answer it gets a list, which every version takes.
 */
async function keepsAgentsByIds(): Promise<boolean> {
  const { stdout } = await runScript(getOpenClawEntryPath(), ['config', 'schema'], {
    timeoutMs: SCHEMA_TIMEOUT_MS,
    env: { ...process.env, OPENCLAW_NO_RESPAWN: '1' },
  })
  return findObject(parseJsonObject(stdout), 'properties', 'agents', 'properties', 'entries') !== undefined
}

function keyAgents(config: OpenClawConfig, entries: AgentEntry[]): void {
  const agents = objectAt(config, 'agents')
  delete agents.list
  // The runtime has its main agent even where none is named, but refuses empty entries.
  const named = entries.length > 0 ? entries : [{ id: MAIN_AGENT_ID }]
  agents.entries = Object.fromEntries(named.map(({ id, default: _isDefault, ...entry }) => [id, entry]))
  // The runtime refuses several agents unless the file says that it names the one for each matter.
  if (entries.length > 1) agents.ownership = 'explicit'
  const standard = entries.find(entry => entry.default)
  if (agents.ownership && standard) objectAt(agents, 'defaults', 'systemAgent').agentId = standard.id
  forgetMissingAgents(config, agentIdsOf(config))
}

const isAgentEntry = (value: unknown): value is AgentEntry =>
  isJsonObject(value) && trimmedText(value.id) !== ''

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

/** Changes what agents have as their model and its fallbacks, all of them together or one for itself. */
export function changeModelReferences(config: OpenClawConfig, change: (reference: string) => string): void {
  const agents = findObject(config, 'agents')
  const entries = Object.values(findObject(agents, 'entries') ?? {})
  for (const agent of [agents?.defaults, ...entries, ...listOf(agents?.list)]) {
    if (!isJsonObject(agent) || !agent.model) continue
    agent.model = JSON.parse(JSON.stringify(agent.model), (_, value: unknown) =>
      typeof value === 'string' ? change(value) : value,
    )
  }
}
