import { MAIN_AGENT_ID } from '#contract/agents'
import { constants, existsSync } from 'node:fs'
import { copyFile, mkdir, readdir, rm, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { expandPath, isFolderName } from '../core/folders'
import { logger } from '../core/logger'
import { agentEntriesOf, type AgentEntry } from '../runtime-files/agents'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { foldersOf } from './agents-snapshot'

/** Files of the main agent's workspace that tell an agent about itself, its tools and its user. */
const AGENT_BOOTSTRAP_FILES = [
  'AGENTS.md',
  'SOUL.md',
  'TOOLS.md',
  'USER.md',
  'IDENTITY.md',
  'HEARTBEAT.md',
  'BOOT.md',
]
const AGENT_RUNTIME_FILES = ['auth-profiles.json', 'models.json']

/** A file that marks the workspace of a deleted agent. The mark outlives a quit, unlike anything kept in memory. */
const DELETED = '.agent-deleted'
const WORKSPACE = 'workspace-'

const runtimeDirOf = (agentId: string) => join(getOpenClawConfigDir(), 'agents', agentId)

/** Includes agents that the configuration no longer names. */
export async function listExistingAgentIdsOnDisk(): Promise<string[]> {
  return await readdir(join(getOpenClawConfigDir(), 'agents')).catch(() => [])
}

/** Makes a new agent's folders and copies the main agent's keys into them. Files that exist already stay. */
export async function provisionAgentFilesystem(
  config: OpenClawConfig,
  agent: AgentEntry,
  inheritWorkspace: boolean,
): Promise<void> {
  const main = agentEntriesOf(config).find(({ id }) => id === MAIN_AGENT_ID)
  const source = foldersOf(config, main ?? { id: MAIN_AGENT_ID })
  const target = foldersOf(config, agent)
  await mkdir(join(runtimeDirOf(agent.id), 'sessions'), { recursive: true })
  await copyMissingFiles(source.workspace, target.workspace, inheritWorkspace ? AGENT_BOOTSTRAP_FILES : [])
  await copyMissingFiles(source.agentDir, target.agentDir, AGENT_RUNTIME_FILES)
}

/** To be called before the agent's folders are made, since the undo keeps a workspace that existed already. */
export function prepareUndoOfProvisioning(agent: AgentEntry): () => Promise<void> {
  const hasWorkspace = existsSync(expandPath(foldersOf({}, agent).workspace))
  return async () => {
    await removeAgentRuntimeDirectory(agent.id)
    if (!hasWorkspace) await removeAgentWorkspaceDirectory(agent)
  }
}

async function copyMissingFiles(source: string, target: string, names: string[]): Promise<void> {
  await mkdir(expandPath(target), { recursive: true })
  for (const name of names) {
    const [from, to] = [join(expandPath(source), name), join(expandPath(target), name)]
    await copyFile(from, to, constants.COPYFILE_EXCL).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT' && error.code !== 'EEXIST') throw error
    })
  }
}

/**
 * Deletes a deleted agent's conversations and keys. Its empty folder stays, so that no other agent gets its id: the runtime
 * still has its tasks, and lets nobody work in a workspace that it has seen before and finds empty.
 */
export async function emptyAgentRuntimeDirectory(agentId: string): Promise<void> {
  await removeAgentRuntimeDirectory(agentId)
  if (!isFolderName(agentId)) return
  await mkdir(runtimeDirOf(agentId), { recursive: true }).catch((error: unknown) =>
    logger.warn(`The id of the deleted agent "${agentId}" can't be kept from others:`, error),
  )
}

async function removeAgentRuntimeDirectory(agentId: string): Promise<void> {
  await removeFolder('Failed to remove agent runtime directory', agentId, runtimeDirOf(agentId))
}

/** Has a deleted agent's workspace deleted as soon as no gateway can be at work in it. */
export async function markAgentWorkspaceDeleted(agent: AgentEntry): Promise<void> {
  if (!isWorkspaceManaged(agent)) return
  await writeFile(join(workspaceOf(agent.id), DELETED), '').catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') logger.warn('Failed to mark an agent’s workspace as deleted', error)
  })
}

/** For an agent that somebody has written down again. */
export async function unmarkAgentWorkspace(agentId: string): Promise<void> {
  await rm(join(workspaceOf(agentId), DELETED), { force: true })
}

/** Ids of deleted agents whose workspaces still exist. */
export async function listLeavingAgentIds(): Promise<string[]> {
  const names = await readdir(getOpenClawConfigDir()).catch(() => [])
  return names
    .filter(name => name.startsWith(WORKSPACE) && existsSync(join(getOpenClawConfigDir(), name, DELETED)))
    .map(name => name.slice(WORKSPACE.length))
}

export async function removeAgentWorkspaceDirectory(agent: AgentEntry): Promise<void> {
  if (!isWorkspaceManaged(agent)) return
  await removeFolder('Failed to remove agent workspace directory', agent.id, workspaceOf(agent.id))
}

/** The workspace that we make for an agent. */
export const workspaceOf = (agentId: string): string => join(getOpenClawConfigDir(), WORKSPACE + agentId)

/** Whether the workspace was made for this agent. Any other folder may hold the user's own work, and stays. */
function isWorkspaceManaged(agent: AgentEntry): boolean {
  if (agent.id === MAIN_AGENT_ID) return false
  const { workspace } = foldersOf({}, agent)
  const isManaged = isFolderName(agent.id) && resolve(expandPath(workspace)) === workspaceOf(agent.id)
  if (!isManaged)
    logger.warn('Skipping agent workspace deletion for unmanaged path', { agentId: agent.id, workspace })
  return isManaged
}

async function removeFolder(failure: string, agentId: string, folder: string): Promise<void> {
  try {
    if (!isFolderName(agentId)) throw new Error('The agent’s id names no single folder')
    await rm(folder, { recursive: true, force: true })
  } catch (error) {
    logger.warn(failure, { agentId, folder, error: String(error) })
  }
}
