import { isDeepStrictEqual } from 'node:util'
import { listExistingAgentIdsOnDisk } from '../agents-channels/agent-folders'
import { isFolderName } from '../core/folders'
import { findObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import type { CredentialEdit, Credentials } from './auth-profiles'
import { openCredentialDatabase, type CredentialStores, type StoreChange } from './credential-database'
import { editCredentialFiles, hasAuthProfiles, readCredentialFiles } from './credential-files'
import { takeOverCredentialFiles } from './credential-takeover'

/*
 * The runtime keeps the agents' credentials at the providers in a database. Earlier versions have a file for each agent.
 * Either way each agent has a document with `profiles`, and with the `order` in which the runtime tries them.
 */

/** What the database held when it was last asked or changed; undefined while the runtime keeps files. */
let last: { stores: Promise<CredentialStores | undefined>; agentIds: string[]; section: string } | undefined

/**
 * Asking the database takes a second, so its last answer is enough, unless `anew` says otherwise: whoever gives the runtime
 * credentials by its own commands is also named in `openclaw.json`. Only renewed tokens aren't.
 */
export async function readCredentials(
  listedIds: string[],
  config: OpenClawConfig | Error,
  anew: boolean,
): Promise<Credentials> {
  const section = JSON.stringify(findObject(config, 'auth') ?? {})
  const isEnough = last?.section === section && listedIds.every(id => last?.agentIds.includes(id))
  if (anew || !last || !isEnough) last = { stores: openStores(listedIds), agentIds: listedIds, section }
  try {
    const stores = await last.stores
    if (stores) {
      const profiles = listedIds.map(id => [id, profilesIn(stores.agents.get(id))] as const)
      return { agentIds: listedIds, profiles: new Map(profiles), brokenIds: [] }
    }
  } catch (error) {
    logger.warn("The agents' credentials can't be read:", error)
    return { agentIds: listedIds, profiles: new Map(), brokenIds: [] }
  }
  // An agent that somebody has taken out of the list may come back, with the credentials that it had.
  const former = (await listExistingAgentIdsOnDisk()).filter(id => isFolderName(id) && hasAuthProfiles(id))
  return readCredentialFiles([...new Set([...listedIds, ...former])])
}

async function openStores(agentIds: string[]): Promise<CredentialStores | undefined> {
  await takeOverCredentialFiles(agentIds)
  return openCredentialDatabase(agentIds)
}

/** Answers why some agents don't have their new credentials. */
export async function editCredentials(edits: readonly CredentialEdit[]): Promise<Map<string, unknown>> {
  const editedIds = [...new Set(edits.flatMap(({ agentIds }) => agentIds))]
  if (editedIds.length === 0) return new Map()
  last ??= { stores: openStores(editedIds), agentIds: editedIds, section: '' }
  const { agentIds } = last
  try {
    const known = await last.stores.catch(() => openStores(agentIds))
    if (!known) return await editCredentialFiles(edits)
    const changes = changesOf(edits, known)
    const stores = changes.length > 0 ? openCredentialDatabase(agentIds, changes) : Promise.resolve(known)
    last = { ...last, stores }
    await stores
    return new Map()
  } catch (error) {
    return new Map(editedIds.map(id => [id, error]))
  }
}

/** All agents share what is new. What one of them had of its own in its place goes. */
function changesOf(edits: readonly CredentialEdit[], { shared, agents }: CredentialStores): StoreChange[] {
  const sharedNow = structuredClone(shared)
  for (const { change } of edits) change(sharedNow)
  const changes: StoreChange[] = [{ parts: differencesOf(shared, sharedNow) }]
  for (const [agentId, document] of agents) {
    const wanted = structuredClone(document)
    for (const { agentIds, change } of edits) if (agentIds.includes(agentId)) change(wanted)
    const gone = Object.keys(profilesIn(document)).filter(id => {
      const isIn = (other: JsonObject) => isDeepStrictEqual(profilesIn(document)[id], profilesIn(other)[id])
      return !isIn(shared) && (!isIn(wanted) || isIn(sharedNow))
    })
    const profiles = Object.fromEntries(gone.map(id => [id, null]))
    changes.push({ agentId, parts: gone.length > 0 ? { profiles } : {} })
  }
  return changes.filter(({ parts }) => Object.keys(parts).length > 0)
}

/** Null stands for what is gone. */
function differencesOf(before: JsonObject, after: JsonObject): StoreChange['parts'] {
  const parts = ['profiles', 'order', 'lastGood'].flatMap(part => {
    const [former = {}, present = {}] = [findObject(before, part), findObject(after, part)]
    const names = Object.keys({ ...former, ...present }).filter(
      name => !isDeepStrictEqual(former[name], present[name]),
    )
    return names.length > 0
      ? [[part, Object.fromEntries(names.map(name => [name, present[name] ?? null]))]]
      : []
  })
  return Object.fromEntries(parts)
}

const profilesIn = (document: JsonObject | undefined): JsonObject => findObject(document, 'profiles') ?? {}
