import { existsSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { isDeepStrictEqual } from 'node:util'
import { MAIN_AGENT_ID } from '#contract/agents'
import { listExistingAgentIdsOnDisk } from '../agents-channels/agent-folders'
import { isFolderName } from '../core/folders'
import { findObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { sharedRun } from '../core/one-at-a-time'
import { readRuntimeFile } from '../runtime-files/openclaw-config'
import { BrokenFileError } from '../runtime-files/shared-file'
import { secretIn } from './auth-profiles'
import { openCredentialDatabase, type StoreChange } from './credential-database'
import { authProfilesPath } from './credential-files'
import { isRenewed } from './provider-secret'

/**
 * Gives the runtime's database the credentials that an earlier version has left in files. Beside such a file the runtime
 * opens no database, and its gateway ends. A file lies under another name until the database has what it holds.
 */
export const takeOverCredentialFiles = sharedRun(async (listedIds: string[]) => {
  const existing = (await listExistingAgentIdsOnDisk()).filter(isFolderName)
  const agentIds = existing.filter(id => existsSync(authProfilesPath(id)) || existsSync(asidePath(id)))
  if (agentIds.length === 0 || !(await openCredentialDatabase([]))) return
  for (const id of agentIds)
    if (existsSync(authProfilesPath(id))) await rename(authProfilesPath(id), asidePath(id))
  const documents = new Map<string, JsonObject>()
  // The main agent comes first, since the others share what it has.
  for (const id of new Set([MAIN_AGENT_ID, ...listedIds, ...agentIds]))
    if (agentIds.includes(id)) documents.set(id, await readLeft(id))
  const stores = await openCredentialDatabase(agentIds)
  await openCredentialDatabase([], changesFor(documents, listedIds, stores?.shared))
  for (const id of agentIds) await rm(asidePath(id), { force: true })
  logger.info(`The runtime's database has taken over the credentials of the agents ${agentIds.join(', ')}`)
})

const asidePath = (agentId: string) => `${authProfilesPath(agentId)}.left`

/** Programs have written the file. One that holds no JSON is kept for whoever wants to look at it. */
async function readLeft(agentId: string): Promise<JsonObject> {
  try {
    return await readRuntimeFile(asidePath(agentId))
  } catch (error) {
    if (!(error instanceof BrokenFileError)) throw error
    logger.warn(`The former credentials of the agent "${agentId}" can't be read:`, error)
    await rename(asidePath(agentId), `${authProfilesPath(agentId)}.unreadable-${Date.now()}`)
    return {}
  }
}

/**
 * All agents share what one of them has, except where two have different things under one name. An agent that
 * `openclaw.json` no longer names keeps what it has to itself.
 */
function changesFor(
  documents: Map<string, JsonObject>,
  listedIds: string[],
  present: JsonObject = {},
): StoreChange[] {
  const shared = { profiles: {} as JsonObject, order: {} as JsonObject }
  const own: StoreChange[] = []
  for (const [agentId, document] of documents) {
    const profiles: JsonObject = {}
    for (const [id, profile] of entriesOf(document, 'profiles', present)) {
      const other = findObject(shared.profiles, id)
      const [secret, copy] = [secretIn(other), secretIn(findObject(profile))]
      if ((!other && listedIds.includes(agentId)) || isRenewed(secret, copy)) shared.profiles[id] = profile
      else if (!isDeepStrictEqual(other, profile) && !isRenewed(copy, secret)) profiles[id] = profile
    }
    for (const [provider, ids] of entriesOf(document, 'order', present)) shared.order[provider] ??= ids
    if (Object.keys(profiles).length > 0) own.push({ agentId, parts: { profiles } })
  }
  // Once the shared ones are there, the others count as taken over, too.
  return [...own, { parts: shared }]
}

/** What the database has already is newer. */
const entriesOf = (document: JsonObject, part: string, present: JsonObject) =>
  Object.entries(findObject(document, part) ?? {}).filter(
    ([name]) => !Object.hasOwn(findObject(present, part) ?? {}, name),
  )
