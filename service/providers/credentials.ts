import { isDeepStrictEqual } from 'node:util'
import { listExistingAgentIdsOnDisk } from '../agents-channels/agent-folders'
import { isFolderName } from '../core/folders'
import { findObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { oneAtATime } from '../core/one-at-a-time'
import type { OpenClawConfig } from '../runtime-files/openclaw-config'
import { openCredentialDatabase, type CredentialStores, type StoreChange } from './credential-database'
import { editCredentialFiles, hasAuthProfiles, readCredentialFiles } from './credential-files'
import { takeOverCredentialFiles } from './credential-takeover'

/*
 * The runtime keeps the agents' credentials at the providers in a database. Earlier versions have a file for each agent.
 * Either way each agent has a document with `profiles`, and with the `order` in which the runtime tries them.
 */

/** What the agents hold at one moment. */
export interface Credentials {
  /** The agents that have credentials or should have some. */
  agentIds: string[]
  /** By agent, then by the names that the runtime gives them. Agents whose credentials can't be read are missing. */
  profiles: Map<string, JsonObject>
  /** The agents whose credentials are no valid JSON, and begin anew. */
  brokenIds: string[]
}

export interface CredentialEdit {
  agentIds: string[]
  change: (document: JsonObject) => void
}

/** What the database held when we last looked, or have changed it. */
let known: { stores: CredentialStores; sectionThen: string | undefined } | undefined

const takeTurn = oneAtATime()

/**
 * Asking the database takes a second, so what it held before is enough, unless `anew` says otherwise: whoever gives the
 * runtime credentials by its own commands is also named in `openclaw.json`. Only renewed tokens aren't.
 */
export async function readCredentials(
  listedIds: string[],
  config: OpenClawConfig | Error,
  anew: boolean,
): Promise<Credentials> {
  try {
    const stores = await takeTurn(() =>
      readStores(listedIds, JSON.stringify(findObject(config, 'auth')), anew),
    )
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

async function readStores(
  agentIds: string[],
  section: string | undefined,
  anew: boolean,
): Promise<CredentialStores | undefined> {
  const isKnown = known?.sectionThen === section && agentIds.every(id => known?.stores.agents.has(id))
  if (anew || !isKnown) {
    known = undefined
    await takeOverCredentialFiles()
    const stores = await openCredentialDatabase(agentIds)
    known = stores && { stores, sectionThen: section }
  }
  return known?.stores
}

/** Answers why some agents don't have their new credentials. */
export async function editCredentials(edits: readonly CredentialEdit[]): Promise<Map<string, unknown>> {
  const agentIds = [...new Set(edits.flatMap(edit => edit.agentIds))]
  if (agentIds.length === 0) return new Map()
  try {
    const stores = known?.stores ?? (await openCredentialDatabase(agentIds))
    if (!stores) return await editCredentialFiles(edits)
    const changes = changesOf(edits, stores)
    const changed =
      changes.length > 0 ? await openCredentialDatabase([...stores.agents.keys()], changes) : stores
    known = changed && { stores: changed, sectionThen: known?.sectionThen }
    return new Map()
  } catch (error) {
    known = undefined
    return new Map(agentIds.map(id => [id, error]))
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
