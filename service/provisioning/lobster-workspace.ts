import { existsSync } from 'node:fs'
import { chmod, lstat, mkdir, readdir, rename } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { expandPath } from '../core/folders'
import { logger } from '../core/logger'
import { isFolderName } from '../runtime-files/agents'
import { copyAll, forEachEntry, removeAll } from './large-folders'
import type { ResolvedLobster } from './lobster-manifest'
import { readJsonFile, textsOf, writeRecord } from './lobster-records'

/** In the workspace: what of it came with the application. */
const WORKSPACE_MARKER_NAME = '.pendrix-lobster-pool.json'
/** Holds the new files until all are there. In the workspace, which may lie on a disk of its own. */
const UNFINISHED_NAME = '.pendrix-lobster-pool.unfinished'
/** The runtime's own, the history of the files, and what was installed there. */
const WORKSPACE_IGNORED_NAMES = ['.clawhub', '.git', '.openclaw', 'node_modules']
const SKILLS = 'skills'
/** Packages that were installed for this computer. */
const VENV = '.venv'
const EXECUTABLE_FILE_EXTENSIONS = ['.sh', '.py', '.js', '.mjs', '.cjs', '.command']

/**
 * Brings a preset agent's workspace to the state of its template. Whatever else the agent and the user keep there
 * stays.
 */
export async function syncWorkspaceForLobster({
  id,
  agent,
  workspaceSource,
}: ResolvedLobster): Promise<void> {
  if (!existsSync(workspaceSource)) {
    return logger.warn(`Lobster workspace source not found, skipping: ${workspaceSource}`)
  }
  const workspace = expandPath(agent.workspace)
  const unfinished = join(workspace, UNFINISHED_NAME)
  const managedEntries = await listWithout(WORKSPACE_IGNORED_NAMES, workspaceSource)
  const managedSkills = managedEntries.includes(SKILLS)
    ? await listWithout([VENV], join(workspaceSource, SKILLS))
    : []

  await removeAll(unfinished) // of a process that was killed
  await mkdir(unfinished)
  try {
    // What takes long, or fails on a full disk, comes before anything changes.
    for (const name of managedEntries) await copyAll(join(workspaceSource, name), join(unfinished, name))

    const marker = join(workspace, WORKSPACE_MARKER_NAME)
    const former = await readJsonFile(marker)
    const staying = [...WORKSPACE_IGNORED_NAMES, SKILLS, ...managedEntries]
    await removeFormer(workspace, former?.managedEntries, staying)
    await removeFormer(join(workspace, SKILLS), former?.managedSkills, [VENV, ...managedSkills])
    // At once: after an interruption, what the user has put in the place of something removed is theirs.
    await writeRecord(marker, { lobsterId: id, managedEntries, managedSkills })

    for (const name of managedEntries) {
      const put = name === SKILLS ? replaceSkills : replace
      await put(join(unfinished, name), join(workspace, name))
    }
  } finally {
    await removeAll(unfinished)
  }
  await ensureExecutablePermissions(workspace)
  logger.info(`Synced lobster workspace "${id}" -> ${workspace}`)
}

async function listWithout(names: string[], folder: string): Promise<string[]> {
  return (await readdir(folder)).filter(name => !names.includes(name)).toSorted()
}

/** Removes what the template had at the last time and has no longer. */
async function removeFormer(folder: string, formerNames: unknown, staying: string[]): Promise<void> {
  const gone = textsOf(formerNames).filter(name => isFolderName(name) && !staying.includes(name))
  for (const name of gone) await removeAll(join(folder, name))
}

async function replace(copy: string, target: string): Promise<void> {
  await removeAll(target)
  await rename(copy, target)
}

async function replaceSkills(copy: string, target: string): Promise<void> {
  await mkdir(target, { recursive: true })
  await forEachEntry(copy, async (path, entry) => {
    const place = join(target, entry.name)
    if (entry.name === VENV) return existsSync(place) || rename(path, place)
    return entry.isDirectory() ? replaceSkill(path, place) : replace(path, place)
  })
}

async function replaceSkill(copy: string, target: string): Promise<void> {
  // A link may lead to a folder that the user works on.
  const present = await lstat(target).catch(() => undefined)
  if (!present?.isDirectory()) await removeAll(target)
  await mkdir(target, { recursive: true })
  await forEachEntry(target, (path, { name }) => name === VENV || removeAll(path))
  await forEachEntry(copy, (path, { name }) => name === VENV || rename(path, join(target, name)))
}

async function ensureExecutablePermissions(folder: string): Promise<void> {
  const visit = forEachEntry(folder, (path, entry) => {
    if (entry.isDirectory()) return ensureExecutablePermissions(path)
    return entry.isFile() && shouldEnsureExecutable(path) && chmod(path, 0o755).catch(() => undefined)
  })
  await visit.catch(() => undefined) // a folder that we may not read
}

function shouldEnsureExecutable(path: string): boolean {
  const place = path.replaceAll('\\', '/')
  if (place.includes('/node_modules/.bin/')) return true
  const isProgram = EXECUTABLE_FILE_EXTENSIONS.includes(extname(place).toLowerCase())
  return isProgram && /\/(scripts|bin)\//.test(place)
}
