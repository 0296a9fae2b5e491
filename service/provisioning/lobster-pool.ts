/*
 * Reads the manifest of preset agents, enters them into the runtime's configuration, makes their
 * folders, brings their workspaces up to date and records their ids. The next run reads that
 * record to tell agents that came with the application from the user's own. The configuration
 * comes first, so one that can't be edited ends the run before a folder is made for an agent.
 */
import { existsSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { expandPath, getResourcesDir } from '../core/folders'
import type { JsonObject } from '../core/json-object'
import { readJsonFile } from '../core/json-file'
import { logger } from '../core/logger'
import { sharedRun } from '../core/one-at-a-time'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { editOpenClawConfig } from '../runtime-files/openclaw-config'
import { applyPatch, upsertManagedAgents } from './lobster-agents'
import { normalizeLobsters, type ResolvedLobster } from './lobster-manifest'
import { textsOf, writeRecord } from './lobster-records'
import { syncWorkspaceForLobster } from './lobster-workspace'

const MANIFEST_NAME = 'manifest.json'
/** This file in the runtime's folder lists the agents that came with the application. */
const POOL_STATE_NAME = 'lobster-pool-state.json'

interface LobsterDeployResult {
  sourceRoot: string
  deployedLobsterIds: string[]
  /**
   * Differs from the lobsters' ids where one has another target: 'boss' with the targetAgentId
   * 'main' gives 'main' here.
   */
  managedAgentIds: string[]
}

/** Adds the preset agents that come with the application to the runtime. */
export async function ensureLobsterPoolDeployed(
  resources = getResourcesDir(),
): Promise<LobsterDeployResult | undefined> {
  // The files of this folder instruct agents, so no other place is searched for them.
  const sourceRoot = join(resources, 'lobster-pool')
  // Unlike an empty manifest, a missing one leaves the agents of earlier deployments in the
  // configuration.
  if (!existsSync(join(sourceRoot, MANIFEST_NAME))) {
    logger.debug('Lobster pool resource root not found, skipping deployment.')
    return undefined
  }
  return deploy(sourceRoot)
}

/**
 * Two runs at once would share the unfinished folder in a workspace and delete each other's
 * copies.
 */
const deploy = sharedRun(deployLobsterPoolFromRoot)

async function deployLobsterPoolFromRoot(sourceRoot: string): Promise<LobsterDeployResult> {
  const manifest = await readJsonFile(join(sourceRoot, MANIFEST_NAME))
  // Going on as if the list were empty would remove the preset agents.
  if (!manifest) throw new Error(`Lobster pool manifest not found at ${sourceRoot}`)
  const lobsters = normalizeLobsters(sourceRoot, manifest)
  await configure(lobsters)
  for (const lobster of lobsters) {
    await ensureAgentRuntimeDirectories(lobster)
    await syncWorkspaceForLobster(lobster)
  }

  const managedAgentIds = lobsters.map(({ agent }) => agent.id)
  // Until here the record also holds the former ids. With 'dock' before and 'mail' now, it goes
  // from both to 'mail' alone, so after a run that failed on the way 'dock' is still known.
  await remember(managedAgentIds)
  if (lobsters.length === 0)
    logger.info(
      'Lobster pool manifest contains no enabled lobsters; managed agents were removed from config.',
    )
  const result = { sourceRoot, deployedLobsterIds: lobsters.map(({ id }) => id), managedAgentIds }
  logger.info('Lobster pool deployment completed', result)
  return result
}

async function configure(lobsters: readonly ResolvedLobster[]): Promise<void> {
  const former = textsOf((await readJsonFile(statePath()))?.managedAgentIds)
  const patches: JsonObject[] = []
  for (const { openclawPatch } of lobsters) {
    const patch = openclawPatch && (await readJsonFile(openclawPatch))
    if (patch) patches.push(patch)
  }
  const change = async (config: JsonObject) => {
    for (const patch of patches) applyPatch(config, patch)
    await upsertManagedAgents(config, lobsters, former)
    // Recorded before the agents are added, so that after an interruption none of them is taken for the user's.
    await remember([...new Set([...former, ...lobsters.map(({ agent }) => agent.id)])])
  }
  await editOpenClawConfig(change)
}

async function ensureAgentRuntimeDirectories({ agent }: ResolvedLobster): Promise<void> {
  const sessions = join(getOpenClawConfigDir(), 'agents', agent.id, 'sessions')
  // The workspace has to exist before the sync, which makes its unfinished folder without parents.
  for (const folder of [agent.agentDir, sessions, agent.workspace]) {
    await mkdir(expandPath(folder), { recursive: true })
  }
}

async function remember(agentIds: string[]): Promise<void> {
  // Sorted in a copy, since the caller also returns its list, in the manifest's order.
  await writeRecord(statePath(), { managedAgentIds: agentIds.toSorted() })
}

const statePath = () => join(getOpenClawConfigDir(), POOL_STATE_NAME)
