import { copyFile, mkdir, readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { withConfigLock } from './config-mutex'
import { getOpenClawConfigDir } from './folders'
import { writeJsonFile } from '../core/json-file'
import { findObject, isJsonObject, parseJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'

/** The runtime writes its files in place, so a moment later a half-written one may be whole. */
const REREAD_DELAY_MS = 200

/** Those that the runtime knows. */
const COMPACTION_MODES: unknown[] = ['default', 'safeguard']

/** The agent runtime's `openclaw.json`, with every key we don't know. */
export type OpenClawConfig = JsonObject

export interface EditOptions {
  /**
   * What becomes of a file that is there but holds no JSON object. What a user asked for is done on an empty
   * document, after the file was copied; a step of the gateway's launch leaves the file alone. "raise": without what
   * the file holds there is nothing to do, and what was to be taken out still stands there.
   */
  unreadable?: 'copy' | 'leave' | 'raise'
}

type Change<T> = (document: JsonObject) => T | Promise<T>

export function getOpenClawConfigPath(): string {
  return join(getOpenClawConfigDir(), 'openclaw.json')
}

/** For looking only: a missing or unreadable document reads as an empty one. */
export async function readOpenClawConfig(): Promise<OpenClawConfig> {
  try {
    await mkdir(getOpenClawConfigDir(), { recursive: true, mode: 0o700 })
  } catch (error) {
    logger.error('Failed to read OpenClaw config', error)
    return {}
  }
  return readRuntimeFile(getOpenClawConfigPath())
}

/** As `readOpenClawConfig`, for the runtime's other JSON files. */
export async function readRuntimeFile(path: string): Promise<JsonObject> {
  try {
    return (await readDocument(path)) ?? {}
  } catch (error) {
    logger.error(`Failed to read ${path}`, error)
    return {}
  }
}

/**
 * The one way to change `openclaw.json`: `change` alters the document it is given, and its result is passed on.
 * Nothing is written when it alters nothing or fails. When another program has written the file meanwhile, `change` is
 * called again with what stands there now. For several edits that belong together, call them one after another inside
 * `withConfigLock`; an edit started inside `change` would be overwritten.
 */
export async function editOpenClawConfig<T>(
  change: Change<T>,
  options?: { unreadable: 'copy' | 'raise' },
): Promise<T>
export async function editOpenClawConfig<T>(change: Change<T>, options: EditOptions): Promise<T | undefined>
export async function editOpenClawConfig<T>(
  change: Change<T>,
  options: EditOptions = {},
): Promise<T | undefined> {
  return editRuntimeFile(getOpenClawConfigPath(), change, options, document => {
    // Lets the runtime restart itself to take the change up.
    document.commands = { ...(isJsonObject(document.commands) && document.commands), restart: true }
    const compaction = findObject(document, 'agents', 'defaults', 'compaction')
    if (compaction?.mode && !COMPACTION_MODES.includes(compaction.mode)) compaction.mode = 'default'
  })
}

/** As `editOpenClawConfig`, for the runtime's other JSON files. */
export async function editRuntimeFile<T>(
  path: string,
  change: Change<T>,
  options?: { unreadable: 'copy' | 'raise' },
): Promise<T>
export async function editRuntimeFile<T>(
  path: string,
  change: Change<T>,
  options: EditOptions,
  beforeWriting?: (document: JsonObject) => void,
): Promise<T | undefined>
export async function editRuntimeFile<T>(
  path: string,
  change: Change<T>,
  { unreadable = 'copy' }: EditOptions = {},
  beforeWriting: (document: JsonObject) => void = () => {},
): Promise<T | undefined> {
  return withConfigLock(async () => {
    const version = await versionOf(path)
    let stored: JsonObject | undefined
    let problem: unknown
    try {
      stored = await readDocument(path)
    } catch (error) {
      if (unreadable === 'raise') throw error
      if (unreadable === 'leave') {
        logger.warn(`${path} can't be read and stays as it is:`, error)
        return undefined
      }
      stored = {}
      problem = error
    }

    const document = stored ?? {}
    const before = JSON.stringify(document)
    const result = await change(document)
    if (JSON.stringify(document) === before) return result
    if (problem) {
      const copy = `${path}.unreadable-${Date.now()}`
      // Fails for a file that we may not read, and then the edit does too.
      await copyFile(path, copy)
      logger.warn(`${path} can't be read. It is kept as ${copy}, and a new one begins:`, problem)
    }
    beforeWriting(document)
    let isOutdated = false
    const beforeReplacing = async () => {
      isOutdated = (await versionOf(path)) !== version
      if (isOutdated) throw new Error(`Somebody else has written ${path} meanwhile`)
    }
    try {
      // These files hold secrets, so a new one is its owner's alone.
      await writeJsonFile(path, document, { beforeReplacing, ...(!stored && { mode: 0o600 }) })
      return result
    } catch (error) {
      if (!isOutdated) throw error
      return editRuntimeFile(path, change, { unreadable }, beforeWriting)
    }
  })
}

/** Another one after each write, whoever did it: the runtime and the user's editor don't know our lock. */
async function versionOf(path: string): Promise<string | undefined> {
  const found = await stat(path, { bigint: true }).catch(() => undefined)
  return found && [found.ino, found.size, found.mtimeNs].join()
}

/** Undefined when there is no file. Whatever else stands in the way is raised. */
async function readDocument(path: string): Promise<JsonObject | undefined> {
  try {
    return await parseDocument(path)
  } catch {
    await sleep(REREAD_DELAY_MS)
    return parseDocument(path)
  }
}

async function parseDocument(path: string): Promise<JsonObject | undefined> {
  let text: string
  try {
    text = await readFile(path, 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
  const document = parseJsonObject(text)
  if (!document) throw new Error(`${path} holds no JSON object`)
  return document
}
