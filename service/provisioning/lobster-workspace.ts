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

/** This file in the workspace lists what came with the application. */
const WORKSPACE_MARKER_NAME = '.pendrix-lobster-pool.json'
/** This folder holds the new files until all are copied. It is in the workspace, which may have a disk of its own. */
const UNFINISHED_NAME = '.pendrix-lobster-pool.unfinished'
/** Folders that are left alone: the runtime's own, the history of the files, and installed packages. */
const WORKSPACE_IGNORED_NAMES = ['.clawhub', '.git', '.openclaw', 'node_modules']
const SKILLS = 'skills'
/** Python packages that somebody has installed in a folder. They work at no other place. */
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
  // Skills are compared one by one, since the user's own are in the same folder.
  const ours = [
    ...managedEntries.filter(name => name !== SKILLS),
    ...managedSkills.map(name => join(SKILLS, name)),
  ]
  for (const name of ours) {
    if (!(await isThere(join(workspaceSource, name), join(workspace, name)))) outdated.push(name)
  }

  const unfinished = join(workspace, UNFINISHED_NAME)
  await removeAll(unfinished) // left by a process that was killed
  try {
    await mkdir(unfinished)
    // Copying takes long and can fail on a full disk, so it comes before anything in the workspace changes.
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

/** Removes what the template had at the last deployment and no longer has. */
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
  // Recorded at once: if the user puts a file in the place of a removed one, the next deployment must not remove it.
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

/** False for a link, which may lead to a folder of the user's. */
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
