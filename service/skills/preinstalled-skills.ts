import { app } from 'electron'
import { existsSync } from 'node:fs'
import { cp, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { APPLICATION_FOLDER, getResourcesDir, isFolderName } from '../core/folders'
import { objectsIn, parseJsonObject, textOf, trimmedText } from '../core/json-object'
import { readJsonFile } from '../core/json-file'
import { logger } from '../core/logger'
import { replaceFolder } from '../runtime-files/replace-folder'
import { setSkillsEnabled } from './skill-config'
import { skillFolderOf } from './skill-folders'

const LOCK = '.preinstalled-lock.json'
/** This file in a skill's folder tells that the skill came with the application, and in which version. */
const MARKER = '.pendrix-preinstalled.json'

/** Copies the skills that come with the application to where the runtime looks. Each is copied once, never updated. */
export async function ensurePreinstalledSkillsInstalled(resources = getResourcesDir()): Promise<void> {
  const manifest = join(resources, 'skills', 'preinstalled-manifest.json')
  const skills = await readSkills(manifest, 'Failed to read preinstalled-skills manifest:')
  if (skills.length === 0) return
  const folders = [resources, ...(app.isPackaged ? [] : [join(APPLICATION_FOLDER, 'build')])]
  const source = folders
    .map(folder => join(folder, 'preinstalled-skills'))
    .find(folder => existsSync(join(folder, LOCK)))
  if (!source) return logger.warn('Preinstalled skills source root not found; skipping preinstall.')

  const locked = await readSkills(join(source, LOCK), 'Failed to read preinstalled-skills lock file:')
  const versions = new Map(locked.map(({ slug, version }) => [slug, version]))
  const missing: ListedSkill[] = []
  for (const skill of skills) {
    const version = versions.get(skill.slug) || skill.version || 'unknown'
    if (await isMissing(join(source, skill.slug), skill.slug, version)) missing.push({ ...skill, version })
  }
  // Skills are enabled before they are copied: the application may end in between, and the next start enables only
  // skills that aren't there yet.
  const enabled = missing.filter(({ autoEnable }) => autoEnable).map(({ slug }) => slug)
  await setSkillsEnabled(enabled, true).catch((error: unknown) =>
    logger.warn('Failed to auto-enable preinstalled skills:', error),
  )
  for (const { slug, version } of missing) await install(join(source, slug), slug, version)
}

async function isMissing(source: string, slug: string, version: string): Promise<boolean> {
  const target = skillFolderOf(slug)
  if (!existsSync(join(source, 'SKILL.md'))) {
    logger.warn(`Preinstalled skill source missing SKILL.md, skipping: ${source}`)
    return false
  }
  if (existsSync(join(target, 'SKILL.md'))) {
    const present = (await readJsonFile(join(target, MARKER)))?.version
    if (!present) logger.info(`Skipping user-managed skill: ${slug}`)
    else if (present !== version) {
      const versions = `local marker version=${textOf(present)}, desired=${version}`
      logger.info(`Skipping preinstalled skill update for ${slug} (${versions})`)
    }
    return false
  }
  return true
}

async function install(source: string, slug: string, version: string): Promise<void> {
  const target = skillFolderOf(slug)
  try {
    await replaceFolder(source, target, {
      async prepare(copy) {
        // Other files that somebody has put into the skill's folder stay.
        if (existsSync(target)) await cp(target, copy, { recursive: true, force: false })
        const marker = {
          source: 'pendrix-preinstalled',
          slug,
          version,
          installedAt: new Date().toISOString(),
        }
        await writeFile(join(copy, MARKER), `${JSON.stringify(marker, null, 2)}\n`)
      },
    })
    logger.info(`Installed preinstalled skill: ${slug} -> ${target}`)
  } catch (error) {
    logger.warn(`Failed to install preinstalled skill ${slug}:`, error)
  }
}

interface ListedSkill {
  slug: string
  version: string
  autoEnable: boolean
}

/** The skills that a manifest or lock file lists; none when there is no such file, or no list in it. */
async function readSkills(path: string, failure: string): Promise<ListedSkill[]> {
  if (!existsSync(path)) return []
  const document = parseJsonObject(await readFile(path, 'utf8').catch(() => ''))
  if (!document) logger.warn(failure, path)
  return objectsIn(document?.skills)
    .map(({ slug, version, autoEnable }) => ({
      slug: trimmedText(slug),
      version: trimmedText(version),
      autoEnable: autoEnable === true,
    }))
    .filter(({ slug }) => isFolderName(slug))
}
