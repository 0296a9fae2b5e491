import { isUtf8 } from 'node:buffer'
import { existsSync } from 'node:fs'
import { chmod, copyFile, mkdir, rename, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { reasonText } from '#contract/reasons'
import { withConfigLock } from './config-mutex'
import { getOpenClawConfigDir } from './folders'
import { hasTwins, writeJson } from './json-text'
import { BrokenFileError, changeSharedFile, ClosedFileError, readSharedFile } from './shared-file'
import { findObject, isJsonObject, parseJsonObject, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { warnOnce } from '../core/warn-once'

const OWNER_ALONE = 0o700

/** The values of `agents.defaults.compaction.mode` that the runtime knows. */
const COMPACTION_MODES: unknown[] = ['default', 'safeguard']

/** The agent runtime's `openclaw.json`, with every key we don't know. */
export type OpenClawConfig = JsonObject

interface EditOptions {
  /**
   * For files that only programs write: instead of failing on a broken one, the edit keeps a copy of it and begins a
   * new document.
   */
  beginsAnew?: boolean
  /** Called with a document that `change` has altered. */
  beforeWriting?: (document: JsonObject) => void
}

type Change<T> = (document: JsonObject) => T | Promise<T>

export function getOpenClawConfigPath(): string {
  return join(getOpenClawConfigDir(), 'openclaw.json')
}

/** Whether another file may say more about a section: the runtime merges it in, but what stands beside `$include` counts. */
export function includesOthers(config: OpenClawConfig, ...path: string[]): boolean {
  const parts = [config, ...path.map((_, index) => findObject(config, ...path.slice(0, index + 1)))]
  return parts.some(part => part?.$include)
}

/** For looking only. A missing or empty file reads as an empty document; one that can't be read is an error. */
export async function readOpenClawConfig(): Promise<OpenClawConfig> {
  await makeConfigDir()
  return readRuntimeFile(getOpenClawConfigPath())
}

/** For the gateway's launch and supervision, which go on without a document that can't be read. */
export const readOpenClawConfigOrEmpty = (): Promise<OpenClawConfig> => orEmpty(readOpenClawConfig())

/** As `readOpenClawConfig`, for the runtime's other JSON files. */
export async function readRuntimeFile(path: string): Promise<JsonObject> {
  return documentIn(path, await readSharedFile(path, holdsDocument))
}

/** As `readRuntimeFile`, for what is shown or done without a file that can't be read. */
export const readRuntimeFileOrEmpty = (path: string): Promise<JsonObject> => orEmpty(readRuntimeFile(path))

/** Whether there is a file with a document, even an empty one. A file that can't be read may hold one. */
export async function hasRuntimeFile(path: string): Promise<boolean> {
  try {
    const found = await readSharedFile(path, holdsDocument)
    return found !== undefined && holdsDocument(found)
  } catch {
    return true
  }
}

async function orEmpty(reading: Promise<JsonObject>): Promise<JsonObject> {
  try {
    return await reading
  } catch (error) {
    logger.error('Failed to read OpenClaw config', error)
    return {}
  }
}

/**
 * The one way to change `openclaw.json`: `change` alters the document it is given, and its result is passed on.
 * Nothing is written when it alters nothing or fails, and the edit fails when the file can't be read or is read-only.
 * When another program has written the file meanwhile, `change` is called again with what stands there now. For several
 * edits that belong together, call them one after another inside `withConfigLock`; an edit started inside `change` would
 * be overwritten.
 */
export async function editOpenClawConfig<T>(change: Change<T>): Promise<T> {
  await makeConfigDir()
  const beforeWriting = (document: OpenClawConfig) => {
    // Lets the runtime restart itself to take the change up.
    document.commands = { ...(isJsonObject(document.commands) && document.commands), restart: true }
    const compaction = findObject(document, 'agents', 'defaults', 'compaction')
    if (compaction?.mode && !COMPACTION_MODES.includes(compaction.mode)) compaction.mode = 'default'
  }
  const path = getOpenClawConfigPath()
  const result = await editRuntimeFile(path, change, { beforeWriting })
  await hideFormerCopy(`${path}.bak`)
  return result
}

/**
 * The runtime takes a file that has lost half of its length since the last start for an accident, and puts the copy that
 * it has made before its own latest change in its place. It doesn't look at older copies.
 */
async function hideFormerCopy(copy: string): Promise<void> {
  if (!existsSync(copy)) return
  await rename(copy, `${copy}.1`).catch((error: unknown) =>
    logger.warn(`The runtime may put ${copy} in the place of what has been saved:`, error),
  )
}

/** Has a gateway that follows the file look at it once more. */
export async function touchOpenClawConfig(): Promise<void> {
  const now = new Date()
  await utimes(getOpenClawConfigPath(), now, now).catch((error: unknown) =>
    logger.warn('The gateway may not know what was saved while it was starting:', error),
  )
}

/** As `editOpenClawConfig`, for the gateway's launch, which goes on without a file that can't be changed. */
export async function editConfigForLaunch(change: Change<void>): Promise<void> {
  try {
    await editOpenClawConfig(change)
  } catch (error) {
    if (!(error instanceof ClosedFileError)) throw error
    logger.warn('The configuration of the agent runtime stays as it is:', error)
  }
}

/** As `editOpenClawConfig`, for the runtime's other JSON files. */
export async function editRuntimeFile<T>(
  path: string,
  change: Change<T>,
  { beginsAnew = false, beforeWriting }: EditOptions = {},
): Promise<T> {
  return withConfigLock(async () => {
    let result: T | undefined
    const changeDocument = async (found: Buffer | undefined) => {
      const isReplaced = beginsAnew && found !== undefined && !holdsDocument(found)
      const document = isReplaced ? {} : documentIn(path, found)
      const before = JSON.stringify(document)
      result = await change(document)
      if (JSON.stringify(document) === before) return undefined
      const former = found?.toString() ?? ''
      if (isReplaced ? former : hasTwins(former, before)) await keepCopy(path)
      beforeWriting?.(document)
      return Buffer.from(writeJson(document, former))
    }
    await changeSharedFile(path, changeDocument, holdsDocument)
    return result as T // `change` has run at least once
  })
}

async function keepCopy(path: string): Promise<void> {
  const copy = `${path}.unreadable-${Date.now()}`
  await copyFile(path, copy)
  logger.warn(`Not everything in ${path} could be read. The former file is kept as ${copy}.`)
}

/** A missing or empty file holds an empty document. Some editors end an empty file with a line break. */
function documentIn(path: string, bytes: Buffer | undefined): JsonObject {
  const document = bytes && parseDocument(bytes)
  if (document) return document
  if (!bytes?.toString().trim()) return {}
  throw new BrokenFileError(
    reasonText(isUtf8(bytes) ? '{path} holds no valid JSON' : '{path} isn’t encoded in UTF-8', { path }),
  )
}

const holdsDocument = (bytes: Buffer): boolean => parseDocument(bytes) !== undefined

/** Text in another encoding than UTF-8 would be destroyed by writing it back. */
const parseDocument = (bytes: Buffer): JsonObject | undefined =>
  isUtf8(bytes) ? parseJsonObject(bytes.toString()) : undefined

/** The folder holds bots' tokens, passwords and providers' keys, so other users of the computer are kept out. */
async function makeConfigDir(): Promise<void> {
  const folder = getOpenClawConfigDir()
  await mkdir(folder, { recursive: true, mode: OWNER_ALONE })
  if (process.platform === 'win32') return // there the user's profile is closed to others
  try {
    const { mode } = await stat(folder)
    if (mode & 0o077) await chmod(folder, mode & OWNER_ALONE)
  } catch (error) {
    warnOnce(`Other users of this computer may read ${folder}: ${String(error)}`)
  }
}
