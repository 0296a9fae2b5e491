import { MAIN_AGENT_ID, type AgentsSnapshot } from '#contract/agents'
import { reasonText } from '#contract/reasons'
import { resolve } from 'node:path'
import { expandPath } from '../core/folders'
import { logger } from '../core/logger'
import type { GatewayManager } from '../gateway/manager'
import { replaceAgents, type AgentEntry } from '../runtime-files/agents'
import { withConfigLock } from '../runtime-files/config-mutex'
import { editOpenClawConfig, readOpenClawConfig, type OpenClawConfig } from '../runtime-files/openclaw-config'
import {
  emptyAgentRuntimeDirectory,
  listExistingAgentIdsOnDisk,
  listLeavingAgentIds,
  markAgentWorkspaceDeleted,
  prepareUndoOfProvisioning,
  provisionAgentFilesystem,
  removeAgentWorkspaceDirectory,
  unmarkAgentWorkspace,
  workspaceOf,
} from './agent-folders'
import {
  defaultAgentIdOf,
  foldersOf,
  listAgentEntries,
  listAgentsSnapshot,
  listAgentsSnapshotFromConfig,
  resolveAccountIdForAgent,
} from './agents-snapshot'
import { DEFAULT_ACCOUNT_ID } from './channel-accounts'
import {
  bindAccount,
  clearBinding,
  clearBindingsOfAgent,
  isBound,
  normalizeAgentIdForBinding,
} from './channel-bindings'
import { deleteChannelAccountConfig } from './channel-config'

/** An agent's id becomes part of folder names, whose length is limited. */
const MAX_ID_LENGTH = 64

export async function createAgent(name: unknown, { inheritWorkspace = false } = {}): Promise<AgentsSnapshot> {
  // One lock for all steps: no other agent may get this id before a failed creation has cleaned up.
  return withConfigLock(async () => {
    const entry = await chooseAgentEntry(await readOpenClawConfig(), normalizeAgentName(name))
    const undoProvisioning = prepareUndoOfProvisioning(entry)
    try {
      const snapshot = await editOpenClawConfig(async config => {
        await replaceAgents(config, [...listAgentEntries(config), entry])
        await provisionAgentFilesystem(config, entry, inheritWorkspace)
        return listAgentsSnapshotFromConfig(config)
      })
      logger.info('Created agent config entry', { agentId: entry.id, inheritWorkspace })
      return snapshot
    } catch (error) {
      await undoProvisioning()
      throw error
    }
  })
}

export async function updateAgentName(agentId: string, name: unknown): Promise<AgentsSnapshot> {
  const snapshot = await editOpenClawConfig(async config => {
    const entries = listAgentEntries(config)
    findAgent(entries, agentId).name = normalizeAgentName(name)
    await replaceAgents(config, entries)
    return listAgentsSnapshotFromConfig(config)
  })
  logger.info('Updated agent name', { agentId })
  return snapshot
}

/**
 * Also restarts a running gateway, which may still be at work in the agent's workspace: that one is deleted before the
 * next launch. The restart may take minutes, so the deletion doesn't wait for it.
 */
export async function deleteAgent(
  gateway: Pick<GatewayManager, 'getStatus' | 'restart'>,
  agentId: string,
): Promise<AgentsSnapshot> {
  await deleteAgentConfig(agentId)
  if (gateway.getStatus().state === 'stopped') {
    await removeFoldersOfDeletedAgents()
  } else {
    gateway
      .restart(`deleting agent "${agentId}"`)
      .catch((error: unknown) => logger.warn('[agents] Gateway restart after agent deletion failed:', error))
  }
  return listAgentsSnapshot()
}

/** Called while no gateway runs. */
export async function removeFoldersOfDeletedAgents(): Promise<void> {
  await withConfigLock(async () => {
    const leaving = await listLeavingAgentIds()
    if (leaving.length === 0) return
    // Another agent may share the workspace, and somebody may have written the deleted one down again.
    const config = await readOpenClawConfig()
    const agents = listAgentEntries(config)
    const present = agents.map(entry => normalizeAgentIdForBinding(entry.id))
    const used = agents.map(entry => resolve(expandPath(foldersOf(config, entry).workspace)))
    for (const id of leaving) {
      const isBack = present.includes(normalizeAgentIdForBinding(id))
      // The gateway may have written there until it ended, and on Windows nobody deletes what it has open.
      if (!isBack) await emptyAgentRuntimeDirectory(id)
      if (!used.includes(workspaceOf(id))) await removeAgentWorkspaceDirectory({ id })
      else if (isBack) await unmarkAgentWorkspace(id)
    }
  })
}

/** Deletes the agent with its bindings, its own channel accounts and its conversations, and marks its workspace. */
async function deleteAgentConfig(agentId: string): Promise<void> {
  if (agentId === MAIN_AGENT_ID) throw new Error(reasonText('The main agent cannot be deleted'))
  // One lock for all steps: otherwise a new agent could get the same id meanwhile, and lose its folder.
  return withConfigLock(async () => {
    const owned = listOwnedAccounts(await listAgentsSnapshot(), agentId)
    const removed = await editOpenClawConfig(config => removeAgent(config, agentId))
    for (const { channelType, accountId } of owned) {
      if (accountId === agentId) await deleteChannelAccountConfig(channelType, accountId)
    }
    await emptyAgentRuntimeDirectory(agentId)
    await markAgentWorkspaceDeleted(removed)
    logger.info('Deleted agent config entry', { agentId })
  })
}

/** Has the agent answer the account that was made for it. */
export async function assignChannelToAgent(agentId: string, channelType: string): Promise<AgentsSnapshot> {
  return assignChannelAccountToAgent(agentId, channelType, resolveAccountIdForAgent(agentId))
}

export async function assignChannelAccountToAgent(
  agentId: string,
  channelType: string,
  accountId?: string,
): Promise<AgentsSnapshot> {
  const snapshot = await editOpenClawConfig(config => {
    findAgent(listAgentEntries(config), agentId)
    if (!channelType) throw new Error('channelType is required')
    if (!accountId) throw new Error('accountId is required')
    bindAccount(config, channelType, accountId, agentId)
    return listAgentsSnapshotFromConfig(config)
  })
  logger.info('Assigned channel account to agent', { agentId, channelType, accountId })
  return snapshot
}

export async function clearChannelBinding(channelType: string, accountId?: string): Promise<void> {
  await editOpenClawConfig(config => clearBinding(config, channelType, accountId))
  logger.info('Cleared channel binding', { channelType, accountId })
}

/** Deletes every account through which the agent answers that channel. */
export async function removeChannelFromAgent(agentId: string, channelType: string): Promise<AgentsSnapshot> {
  return withConfigLock(async () => {
    for (const owned of listOwnedAccounts(await listAgentsSnapshot(), agentId)) {
      if (owned.channelType === channelType) await deleteChannelAccountConfig(channelType, owned.accountId)
    }
    return listAgentsSnapshot()
  })
}

/**
 * Binds an account to the agent that it was made for: it bears the agent's id or, for the main agent, "default". What
 * the user has bound otherwise stays.
 */
export function bindToItsAgent(config: OpenClawConfig, channelType: string, accountId: string): void {
  const agentId = accountId === DEFAULT_ACCOUNT_ID ? MAIN_AGENT_ID : accountId
  const isAgent = listAgentEntries(config).some(({ id }) => id === agentId)
  if (isAgent && !isBound(config, channelType, accountId, agentId)) {
    bindAccount(config, channelType, accountId, agentId)
  }
}

function listOwnedAccounts({ channelAccountOwners }: AgentsSnapshot, agentId: string) {
  const owner = normalizeAgentIdForBinding(agentId)
  return Object.entries(channelAccountOwners)
    .filter(([, other]) => other === owner)
    .map(([key]) => {
      const colon = key.indexOf(':')
      return { channelType: key.slice(0, colon), accountId: key.slice(colon + 1) }
    })
}

async function removeAgent(config: OpenClawConfig, agentId: string): Promise<AgentEntry> {
  const entries = listAgentEntries(config)
  const removed = findAgent(entries, agentId)
  const kept = entries.filter(entry => entry !== removed)
  if (kept[0] && defaultAgentIdOf(entries) === agentId) kept[0].default = true
  await replaceAgents(config, kept)
  clearBindingsOfAgent(config, agentId)
  return removed
}

function findAgent(entries: AgentEntry[], agentId: string): AgentEntry {
  const agent = entries.find(({ id }) => id === agentId)
  if (!agent) throw new Error(reasonText('Agent "{id}" not found', { id: agentId }))
  return agent
}

function normalizeAgentName(name: unknown): string {
  return (typeof name === 'string' && name.trim()) || 'Agent'
}

async function chooseAgentEntry(config: OpenClawConfig, name: string): Promise<AgentEntry> {
  const listed = listAgentEntries(config).map(({ id }) => id)
  const ids = [...listed, ...(await listLeavingAgentIds()), ...(await listExistingAgentIdsOnDisk())]
  // On some disks, names that differ only in letter case are the same.
  const taken = new Set(ids.map(id => id.toLowerCase()))
  const slug = slugifyAgentId(name)
  let id = slug
  for (let count = 2; taken.has(id); count++) id = `${slug}-${count}`
  return { id, name, ...foldersOf(config, { id }) }
}

function slugifyAgentId(name: string): string {
  const slug = name
    .normalize('NFKD')
    .replace(/[^\w\s-]/g, '')
    .toLowerCase()
    .replace(/[_\s-]+/g, '-')
    .slice(0, MAX_ID_LENGTH)
    .replace(/^-|-$/g, '')
  // Accounts bear the ids of their agents, and the account "default" belongs to the main agent.
  const isReserved = /^\d*$/.test(slug) || [MAIN_AGENT_ID, DEFAULT_ACCOUNT_ID].includes(slug)
  return isReserved ? 'agent' : slug
}
