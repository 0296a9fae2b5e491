import { mkdir, readdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import { foldersOf, listAgentEntries } from '../agents-channels/agents-snapshot'
import { expandPath, getResourcesDir } from '../core/folders'
import { findObject, textOf } from '../core/json-object'
import { logger } from '../core/logger'
import { readTextFile } from '../core/stat-file'
import { warnOnce } from '../core/warn-once'
import { readOpenClawConfigOrEmpty } from '../runtime-files/openclaw-config'
import { changeSharedFile } from '../runtime-files/shared-file'
import { mergeTernWickSection, textAroundSection } from './context-section'

const RETRY_INTERVAL_MS = 2000
const MAX_RETRIES = 15
const CONTEXT_FILE_END = '.pendrix.md'

interface ContextSection {
  /** The name of the bootstrap file that the section belongs to. */
  target: string
  text: string
}

let underWay: Promise<void> | undefined
/** Aborted by a new call, which ends the pause between two attempts. */
let nextCall = new AbortController()

/**
 * Merges the product's sections into the bootstrap files of every workspace. Missing files aren't made here: the
 * gateway writes them, which is awaited for a while. A second call has the one that is under way begin anew.
 */
export function ensureTernWickContext(resources = getResourcesDir(), pause = sleep): Promise<void> {
  nextCall.abort()
  underWay ??= mergeUntilComplete(join(resources, 'context'), pause)
  return underWay
}

async function mergeUntilComplete(contextFolder: string, pause: typeof sleep): Promise<void> {
  try {
    for (let retry = 0; ; retry = nextCall.signal.aborted ? 0 : retry + 1) {
      nextCall = new AbortController()
      const { signal } = nextCall
      const missing = await mergeTernWickContextOnce(contextFolder)
      if (signal.aborted) continue
      if (missing === 0) {
        if (retry > 0) logger.info(`TernWick context merge completed after ${retry} retry(ies)`)
        return
      }
      const state = `TernWick context merge: ${missing} file(s) still missing`
      if (retry === MAX_RETRIES) return logger.warn(`${state} after ${MAX_RETRIES} retries`)
      if (retry > 0) logger.debug(`${state} (retry ${retry}/${MAX_RETRIES})`)
      await pause(RETRY_INTERVAL_MS, undefined, { signal }).catch(() => undefined)
    }
  } finally {
    underWay = undefined
  }
}

/** Returns how many bootstrap files don't exist yet. */
async function mergeTernWickContextOnce(contextFolder: string): Promise<number> {
  const sections = await readSections(contextFolder)
  let missing = 0
  for (const workspace of sections.length > 0 ? await resolveAllWorkspaceDirs() : []) {
    for (const { target, text } of sections) {
      try {
        if (!(await mergeInto(workspace, target, text))) missing++
      } catch (error) {
        // The other files still get their sections.
        warnOnce(`Failed to merge TernWick context into ${join(workspace, target)}: ${errorText(error)}`)
      }
    }
  }
  return missing
}

async function readSections(folder: string): Promise<ContextSection[]> {
  const names = await readdir(folder).catch(() => {
    logger.debug('TernWick context directory not found, skipping context merge')
    return []
  })
  return Promise.all(
    names
      .filter(name => name.endsWith(CONTEXT_FILE_END))
      .map(async name => ({
        target: `${name.slice(0, -CONTEXT_FILE_END.length)}.md`,
        text: await readFile(join(folder, name), 'utf8'),
      })),
  )
}

/** Merges a section into a bootstrap file. Returns false when the file doesn't exist; its folder is made. */
async function mergeInto(workspace: string, target: string, section: string): Promise<boolean> {
  await mkdir(workspace, { recursive: true })
  const outcome = await changeSharedFile(
    join(workspace, target),
    found => found && Buffer.from(mergeTernWickSection(decode(found), section)),
  )
  if (outcome === 'missing') {
    logger.debug(`Skipping ${target} in ${workspace} (file does not exist yet, will be seeded by gateway)`)
  }
  if (outcome === 'written') logger.info(`Merged TernWick context into ${target} (${workspace})`)
  return outcome !== 'missing'
}

/** Deletes bootstrap files that hold nothing but the product's section, so that the gateway writes whole ones. */
export async function repairTernWickOnlyBootstrapFiles(): Promise<void> {
  for (const workspace of await resolveAllWorkspaceDirs()) {
    const names = await readdir(workspace).catch(() => [])
    for (const name of names.filter(one => one.endsWith('.md'))) {
      const path = join(workspace, name)
      const around = textAroundSection(await readTextFile(path).catch(() => ''))
      if (!around || around.join('').trim()) continue
      try {
        await rm(path)
        logger.info(`Removed TernWick-only bootstrap file for re-seeding: ${name} (${workspace})`)
      } catch {
        logger.warn(`Failed to remove TernWick-only bootstrap file: ${path}`)
      }
    }
  }
}

/** The workspaces of all agents, including those that the configuration doesn't name, as often the main agent's. */
async function resolveAllWorkspaceDirs(): Promise<string[]> {
  const config = await readOpenClawConfigOrEmpty()
  const shared = textOf(findObject(config, 'agents', 'defaults')?.workspace)
  const own = listAgentEntries(config).map(entry => foldersOf(config, entry).workspace)
  const named = [shared, ...own].map(path => path.trim()).filter(Boolean)
  return [...new Set(named.map(expandPath))]
}

/** Raises when the text isn't UTF-8: writing it back would destroy it. */
function decode(bytes: Buffer): string {
  return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes)
}
