import { app, shell } from 'electron'
import { existsSync } from 'node:fs'
import { realpath, rm } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import { reasonText } from '#contract/reasons'
import type { ClawHubInstalledSkill, ClawHubSkillResult } from '#contract/skills'
import { ensureDir, isFolderName } from '../core/folders'
import { findObject, textOf, trimmedText, type JsonObject } from '../core/json-object'
import { logger } from '../core/logger'
import { oneAtATime } from '../core/one-at-a-time'
import { quitSignal } from '../core/quitting'
import { runCommand } from '../core/run-command'
import { runScript } from '../core/run-script'
import {
  getClawHubCliBinPath,
  getClawHubCliEntryPath,
  getOpenClawConfigDir,
  getOpenClawSkillsDir,
} from '../runtime-files/folders'
import { editRuntimeFile } from '../runtime-files/openclaw-config'
import { parseFoundSkills, parseInstalledSkills, parseNewestSkills } from './registry-output'
import { findSkillFolder, skillFolderOf } from './skill-folders'

/** Every list of skills waits for the registry's tool, so a tool that hangs has to be ended soon. */
const LIST_LIMIT_MS = 15_000
const SEARCH_LIMIT_MS = 60_000
const INSTALL_LIMIT_MS = 5 * 60_000

const MANUALS = ['SKILL.md', 'README.md', 'skill.md', 'readme.md']

/** Fields of a request as they were sent: their types aren't checked yet. */
type Sent<Field extends string> = { readonly [F in Field]?: unknown }

/** The client of the public skill registry. It works through the registry's command-line tool. */
export class ClawHubService {
  /** Installing and removing skills change the same files, so they are done one after another. */
  private readonly takeTurn = oneAtATime()
  private latestSearch = new AbortController()

  constructor(
    private readonly run = runCommand,
    private readonly open = (path: string) => shell.openPath(path),
    /** Called when a skill has been installed or updated. */
    private readonly onInstalled = async () => {},
  ) {}

  async search({ query, limit }: Sent<'query' | 'limit'>): Promise<ClawHubSkillResult[]> {
    // The tool would take words that begin with "-" for an option.
    const words = textOf(query).replace(/^[\s-]+/, '')
    if (!words) return this.explore({ limit })
    return parseFoundSkills(await this.runSearch(['search', words, ...limitOf(limit)]))
  }

  /** The newest skills. */
  async explore({ limit }: Sent<'limit'> = {}): Promise<ClawHubSkillResult[]> {
    return parseNewestSkills(await this.runSearch(['explore', ...limitOf(limit)]))
  }

  async install({ slug, version, force }: Sent<'slug' | 'version' | 'force'>): Promise<void> {
    const name = readSlug(slug)
    const chosen = textOf(version)
    const options = [...(chosen ? ['--version', chosen] : []), ...(force === true ? ['--force'] : [])]
    await this.takeTurn(async () => {
      const folder = skillFolderOf(name)
      const isNew = !existsSync(folder)
      try {
        await this.runTool(['install', name, ...options], INSTALL_LIMIT_MS)
      } catch (error) {
        // The tool doesn't install a skill whose folder exists, so the folder of a failed installation has to go.
        if (isNew) await rm(folder, { recursive: true, force: true })
        throw error
      }
    })
    await this.onInstalled().catch((error: unknown) => logger.error(`After installing "${name}":`, error))
  }

  /**
   * Deletes a skill's folder, since the tool has no command for that: `baseDir` if it is known, else the one named by the
   * slug. Another folder may hold a changed copy, with the skill's name in its manual.
   */
  async uninstall({ slug, baseDir }: Sent<'slug' | 'baseDir'>): Promise<void> {
    const known = trimmedText(baseDir)
    const name = known ? basename(known) : readSlug(slug)
    await this.takeTurn(async () => {
      const folder = known || skillFolderOf(name)
      if (!(await isOwnFolder(folder))) throw new Error(`"${folder}" isn’t ours to delete`)
      const isThere = existsSync(folder)
      if (isThere) await rm(folder, { recursive: true })
      const wasListed = await forgetInstalled(name).catch((error: unknown) =>
        logger.error('Failed to update ClawHub lock file:', error),
      )
      if (!isThere && !wasListed) throw new Error(`The skill "${name}" isn’t installed`)
    })
  }

  /** The installed skills; none when the tool fails. */
  async listInstalled(): Promise<ClawHubInstalledSkill[]> {
    try {
      return parseInstalledSkills(await this.runTool(['list'], LIST_LIMIT_MS)).map(skill => ({
        ...skill,
        source: 'openclaw-managed',
        baseDir: skillFolderOf(skill.slug),
      }))
    } catch (error) {
      logger.error('ClawHub list error:', error)
      return []
    }
  }

  /** Shows the skill's manual, or its folder when it has none. */
  async openSkillReadme(names: unknown[], preferredFolder?: unknown): Promise<void> {
    const folder = await requireSkillFolder(names, preferredFolder)
    await this.openPath(MANUALS.map(name => join(folder, name)).find(existsSync) ?? folder)
  }

  async openSkillPath(names: unknown[], preferredFolder?: unknown): Promise<void> {
    await this.openPath(await requireSkillFolder(names, preferredFolder))
  }

  private async openPath(path: string): Promise<void> {
    const refusal = await this.open(path)
    if (refusal) throw new Error(refusal)
  }

  /** Ends the search before this one, whose result nobody waits for any more. */
  private runSearch(args: string[]): Promise<string> {
    this.latestSearch.abort(new Error('Another search has begun'))
    this.latestSearch = new AbortController()
    return this.runTool(args, SEARCH_LIMIT_MS, this.latestSearch.signal)
  }

  /** Runs the registry's tool and returns its output. */
  private async runTool(args: string[], timeoutMs: number, signal = quitSignal): Promise<string> {
    const folder = getOpenClawConfigDir()
    ensureDir(folder)
    // Options for our own engine aren't meant for the tool.
    const { NODE_OPTIONS: _ours, ...inherited } = process.env
    const env = { ...inherited, CI: 'true', FORCE_COLOR: '0', CLAWHUB_WORKDIR: folder }
    const options = { cwd: folder, env, timeoutMs, signal: AbortSignal.any([signal, quitSignal]) }

    const launcher = getClawHubCliBinPath()
    const entry = getClawHubCliEntryPath()
    const hasLauncher = !app.isPackaged && existsSync(launcher)
    if (!hasLauncher && !existsSync(entry)) throw new Error(`ClawHub CLI entry not found at: ${entry}`)
    logger.debug(`Running ClawHub command: ${[hasLauncher ? launcher : entry, ...args].join(' ')}`)
    const { code, stdout, stderr, timedOut } = hasLauncher
      ? await this.run(launcher, args, options)
      : await runScript(entry, args, options, this.run)
    if (timedOut)
      throw new Error(reasonText('ClawHub timed out after {seconds}s', { seconds: timeoutMs / 1000 }))
    if (code !== 0) throw new Error(`Command failed: ${stderr || stdout}`)
    return stdout.trim()
  }
}

/** Checks the name of a skill, since it becomes part of a path and of a command line. */
function readSlug(slug: unknown): string {
  const name = textOf(slug)
  if (!isFolderName(name) || name.startsWith('-')) throw new Error(`"${name}" is no skill's name`)
  return name
}

const limitOf = (limit: unknown): string[] =>
  typeof limit === 'number' && limit > 0 ? ['--limit', `${limit}`] : []

async function requireSkillFolder(names: unknown[], preferredFolder: unknown): Promise<string> {
  const folder = await findSkillFolder(names, preferredFolder)
  if (!folder) throw new Error('Skill directory not found')
  return folder
}

/** Whether a skill's folder lies where skills are installed. Others belong to a project or another program. */
async function isOwnFolder(folder: string): Promise<boolean> {
  const [parent, own] = await Promise.all([dirname(resolve(folder)), getOpenClawSkillsDir()].map(realPathOf))
  return parent === own
}

const realPathOf = (path: string) => realpath(path).catch(() => path)

/** Removes a skill from the list in which the tool keeps what it has installed. Returns whether it was there. */
async function forgetInstalled(slug: string): Promise<boolean> {
  const path = join(getOpenClawConfigDir(), '.clawhub', 'lock.json')
  const forget = (document: JsonObject) => {
    const skills = findObject(document, 'skills')
    return skills !== undefined && Object.hasOwn(skills, slug) && delete skills[slug]
  }
  return editRuntimeFile(path, forget)
}
