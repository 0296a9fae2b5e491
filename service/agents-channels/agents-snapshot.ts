import { MAIN_AGENT_ID, NO_MODEL, type AgentsSnapshot, type AgentSummary } from '#contract/agents'
import { findObject, textOf, trimmedText } from '../core/json-object'
import { agentEntriesOf, modelReferenceOf, sharedWorkspaceOf, type AgentEntry } from '../runtime-files/agents'
import { listConfiguredChannelsFromConfig } from '../runtime-files/configured-channels'
import { readOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import { DEFAULT_ACCOUNT_ID, listConfiguredChannelAccountsFromConfig } from './channel-accounts'
import { normalizeAgentIdForBinding, readChannelOwners, type ChannelOwners } from './channel-bindings'

export async function listAgentsSnapshot(): Promise<AgentsSnapshot> {
  return listAgentsSnapshotFromConfig(await readOpenClawConfig())
}

export async function listAgentsSnapshotFromConfig(config: OpenClawConfig): Promise<AgentsSnapshot> {
  const entries = listAgentEntries(config)
  const defaultAgentId = defaultAgentIdOf(entries)
  const configuredChannelTypes = await listConfiguredChannelsFromConfig(config)
  const accounts = await listConfiguredChannelAccountsFromConfig(config)
  const bound = readChannelOwners(config)

  const channels = configuredChannelTypes.map(channelType => {
    const accountIds = accounts.get(channelType)?.accountIds ?? []
    const ofAccounts = findAccountOwners(channelType, accountIds, bound)
    // The default agent answers a channel that is bound to nobody.
    const standIn = bound.ofChannels.get(channelType) ?? normalizeAgentIdForBinding(defaultAgentId)
    const owners = ofAccounts.length > 0 ? ofAccounts.map(([, owner]) => owner) : [standIn]
    return { channelType, ofAccounts, owners }
  })

  return {
    agents: entries.map(entry => ({
      ...describe(config, entry),
      isDefault: entry.id === defaultAgentId,
      channelTypes: channels
        .filter(({ owners }) => owners.includes(normalizeAgentIdForBinding(entry.id)))
        .map(({ channelType }) => channelType),
    })),
    defaultAgentId,
    configuredChannelTypes,
    channelOwners: Object.fromEntries(
      channels.map(({ channelType, owners }) => [channelType, owners[0] ?? '']),
    ),
    channelAccountOwners: Object.fromEntries(channels.flatMap(({ ofAccounts }) => ofAccounts)),
  }
}

/** As long as no account has a binding of its own, the channel's binding counts for the account "default". */
function findAccountOwners(
  channelType: string,
  accountIds: string[],
  { ofAccounts, ofChannels }: ChannelOwners,
): [key: string, owner: string][] {
  const keys = accountIds.map(accountId => `${channelType}:${accountId}`)
  // Take a channel "c" with the accounts "default" and "work", bound as a whole to agent "a". With
  // no account bindings, the only pair is "c:default" with "a", and "work" gets none. Once
  // "c:work" is bound to "b", the channel is divided: the only pair is "c:work" with "b", and
  // "default" no longer takes over the channel's binding.
  const isDivided = keys.some(key => ofAccounts.has(key))
  return keys.flatMap(key => {
    const isDefault = key === `${channelType}:${DEFAULT_ACCOUNT_ID}`
    const owner = isDivided || !isDefault ? ofAccounts.get(key) : ofChannels.get(channelType)
    return owner === undefined ? [] : [[key, owner]]
  })
}

/** The configured agents. When none is configured, the runtime still has its main agent. */
export function listAgentEntries(config: OpenClawConfig): AgentEntry[] {
  const entries = agentEntriesOf(config)
  return entries.length > 0 ? entries : [createImplicitMainEntry(config)]
}

/**
 * If several entries are marked as default, the first of them wins; if none is, the first entry
 * does. The main agent's id is left for an empty list.
 */
export function defaultAgentIdOf(entries: AgentEntry[]): string {
  return (entries.find(entry => entry.default) ?? entries[0])?.id ?? MAIN_AGENT_ID
}

/** `workspace` holds the agent's own files, `agentDir` what the runtime keeps about the agent. */
export function foldersOf(
  config: OpenClawConfig,
  entry: AgentEntry,
): { workspace: string; agentDir: string } {
  const { id, workspace, agentDir } = entry
  // The agent "writer" gets "~/.openclaw/workspace-writer". The "~" stays in the result, so the
  // path has to be expanded before it is used on the disk.
  const standard = id === MAIN_AGENT_ID ? sharedWorkspaceOf(config) : `~/.openclaw/workspace-${id}`
  return {
    workspace: textOf(workspace) || standard,
    agentDir: textOf(agentDir) || `~/.openclaw/agents/${id}/agent`,
  }
}

/** The account through which an agent answers a channel, unless the user has chosen another. */
export function resolveAccountIdForAgent(agentId: string): string {
  return agentId === MAIN_AGENT_ID ? DEFAULT_ACCOUNT_ID : agentId
}

function createImplicitMainEntry(config: OpenClawConfig): AgentEntry {
  const entry = { id: MAIN_AGENT_ID, name: 'Main Agent', default: true }
  return { ...entry, ...foldersOf(config, entry) }
}

function describe(
  config: OpenClawConfig,
  entry: AgentEntry,
): Omit<AgentSummary, 'isDefault' | 'channelTypes'> {
  const { id, name, model } = entry
  // The agent's own model goes before the one in the shared defaults. Without either, NO_MODEL is
  // shown and inheritedModel is false, since nothing was inherited.
  const own = formatModelLabel(model)
  const shared = formatModelLabel(findObject(config, 'agents', 'defaults')?.model)
  return {
    id,
    name: textOf(name) || (id === MAIN_AGENT_ID ? 'Main Agent' : id),
    modelDisplay: own ?? shared ?? NO_MODEL,
    inheritedModel: own === undefined && shared !== undefined,
    ...foldersOf(config, entry),
    mainSessionKey: buildAgentMainSessionKey(config, id),
  }
}

/** The model's own name: what follows the last "/" of "<provider>/<model>". */
function formatModelLabel(model: unknown): string | undefined {
  // "provider/name" gives "name". A reference that ends in "/" has an empty last part and is shown
  // whole, while an empty reference gives undefined, which lets describe go on to the shared
  // model.
  const reference = modelReferenceOf(model)
  return reference.split('/').at(-1) || reference || undefined
}

/**
 * For the normalized id "writer" this gives "agent:writer:main" as long as the configuration has
 * no main key, and "agent:writer:desk" if that key is "Desk".
 */
function buildAgentMainSessionKey(config: OpenClawConfig, agentId: string): string {
  const mainKey = trimmedText(findObject(config, 'session')?.mainKey).toLowerCase()
  return `agent:${normalizeAgentIdForBinding(agentId) || MAIN_AGENT_ID}:${mainKey || 'main'}`
}
