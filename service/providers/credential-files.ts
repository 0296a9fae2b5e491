import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { findObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { getOpenClawConfigDir } from '../runtime-files/folders'
import { editRuntimeFile, readRuntimeFile } from '../runtime-files/openclaw-config'
import { BrokenFileError } from '../runtime-files/shared-file'
import type { CredentialEdit, Credentials } from './auth-profiles'

/** Earlier versions of the runtime keep an agent's credentials in this file. */
export const authProfilesPath = (agentId: string): string =>
  join(getOpenClawConfigDir(), 'agents', agentId, 'agent', 'auth-profiles.json')

export const hasAuthProfiles = (agentId: string): boolean => existsSync(authProfilesPath(agentId))

export async function readCredentialFiles(agentIds: string[]): Promise<Credentials> {
  const profiles = new Map<string, JsonObject>()
  const brokenIds: string[] = []
  for (const id of agentIds) {
    try {
      profiles.set(id, findObject(await readRuntimeFile(authProfilesPath(id)), 'profiles') ?? {})
    } catch (error) {
      logger.warn(`The credentials of the agent "${id}" can't be read:`, error)
      if (error instanceof BrokenFileError) brokenIds.push(id)
    }
  }
  return { agentIds, profiles, brokenIds }
}

/** Tries every file. Answers why some can't be written, by agent. */
export async function editCredentialFiles(edits: readonly CredentialEdit[]): Promise<Map<string, unknown>> {
  const failures = new Map<string, unknown>()
  for (const id of new Set(edits.flatMap(({ agentIds }) => agentIds))) {
    const change = (document: JsonObject) => {
      for (const edit of edits) if (edit.agentIds.includes(id)) edit.change(document)
    }
    // Only programs write these files, so a broken one holds nothing that a user would mend.
    await editRuntimeFile(authProfilesPath(id), change, { beginsAnew: true }).catch((error: unknown) =>
      failures.set(id, error),
    )
  }
  return failures
}
