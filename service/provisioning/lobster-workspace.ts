import { existsSync } from 'node:fs'
import { chmod, lstat, mkdir, readdir } from 'node:fs/promises'
import { basename, dirname, extname, join } from 'node:path'
import { expandPath, isFolderName } from '../core/folders'
import { readJsonFile } from '../core/json-file'
import { logger } from '../core/logger'
import { move } from '../core/move'
import { copyAll, forEachEntry, isSame, removeAll } from './large-folders'
import type { ResolvedLobster } from './lobster-manifest'
import { textsOf, writeRecord } from './lobster-records'

/** In the workspace: what of it came with the application. */
const WORKSPACE_MARKER_NAME = '.pendrix-lobster-pool.json'
/** Holds the new files until all are there. In the workspace, which may lie on a disk of its own. */
const UNFINISHED_NAME = '.pendrix-lobster-pool.unfinished'
/** The runtime's own, the history of the files, and what was installed there. */
const WORKSPACE_IGNORED_NAMES = ['.clawhub', '.git', '.openclaw', 'node_modules']
const SKILLS = 'skills'
/** Packages that somebody has installed there. They work at no other place. */
const VENV = '.venv'
const EXECUTABLE_FILE_EXTENSIONS = ['.sh', '.py', '.js', '.mjs', '.cjs', '.command']

/** Brings a preset agent's workspace to the state of its template. What the agent and the user keep beside it stays. */
export async function syncWorkspaceForLobster({
  id,
  agent,
  workspaceSource,
}: ResolvedLobster): Promise<void> {
  if (!existsSync(workspaceSource)) {
    return logger.warn(`Lobster workspace source not found, skipping: ${workspaceSource}`)
  }
  const workspace = expandPath(agent.workspace)
  const managedEntries = (await readdir(workspaceSource))
    .filter(name => !WORKSPACE_IGNORED_NAMES.includes(name))
    .toSorted()
  const managedSkills = managedEntries.includes(SKILLS)
    ? (await readdir(join(workspaceSource, SKILLS))).toSorted()
    : []
  const outdated: string[] = []
  // Skills count one by one, since the user's own stand beside them.
  const ours = [
    ...managedEntries.filter(name => name !== SKILLS),
    ...managedSkills.map(name => join(SKILLS, name)),
  ]
  for (const name of ours) {
    if (!(await isThere(join(workspaceSource, name), join(workspace, name)))) outdated.push(name)
  }

  const unfinished = join(workspace, UNFINISHED_NAME)
  await removeAll(unfinished) // of a process that was killed
  try {
    await mkdir(unfinished)
    // What takes long, or fails on a full disk, comes before anything changes.
    for (const name of outdated) {
      await mkdir(dirname(join(unfinished, name)), { recursive: true })
      await copyAll(join(workspaceSource, name), join(unfinished, name))
      await removeAll(join(unfinished, name, VENV))
    }
    await removeFormer(workspace, { lobsterId: id, managedEntries, managedSkills })
    for (const name of outdated) await replace(join(unfinished, name), join(workspace, name))
  } finally {
    await removeAll(unfinished)
  }
  await ensureExecutablePermissions(workspace)
  logger.info(`Synced lobster workspace "${id}" -> ${workspace}`)
}

async function isThere(source: string, target: string): Promise<boolean> {
  return basename(source) === VENV ? existsSync(target) : isSame(source, target, [VENV])
}

/** Removes what the template had at the last time and has no longer. */
async function removeFormer(
  workspace: string,
  present: { lobsterId: string; managedEntries: string[]; managedSkills: string[] },
): Promise<void> {
  const marker = join(workspace, WORKSPACE_MARKER_NAME)
  const former = await readJsonFile(marker)
  const remove = async (folder: string, names: unknown, staying: string[]) => {
    const gone = textsOf(names).filter(name => isFolderName(name) && !staying.includes(name))
    for (const name of gone) await removeAll(join(folder, name))
  }
  const { managedEntries, managedSkills } = present
  await remove(workspace, former?.managedEntries, [
    ...managedEntries,
    ...WORKSPACE_IGNORED_NAMES,
    SKILLS,
    VENV,
  ])
  await remove(join(workspace, SKILLS), former?.managedSkills, [...managedSkills, VENV])
  // At once: after an interruption, what the user has put in the place of something removed is theirs.
  await writeRecord(marker, present)
}

async function replace(copy: string, target: string): Promise<void> {
  if ((await isFolder(copy)) && (await isFolder(target))) {
    await forEachEntry(target, (path, { name }) => name === VENV || removeAll(path))
    await forEachEntry(copy, (path, { name }) => move(path, join(target, name)))
  } else {
    await removeAll(target)
    await mkdir(dirname(target), { recursive: true })
    await move(copy, target)
  }
}

/** False for a link: it may lead to where the user works. */
const isFolder = async (path: string) => (await lstat(path).catch(() => undefined))?.isDirectory() ?? false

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
