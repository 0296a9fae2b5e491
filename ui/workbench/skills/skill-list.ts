import type { ClawHubInstalledSkill, SkillConfigEntry } from '#contract/skills'
import { getTranslator } from '../../base/i18n/i18n'
import { isRecord, text as readText } from '../../base/read-record'

/** A skill of the agent runtime as the pages show it. */
export interface SkillListItem {
  id: string
  slug: string
  name: string
  description: string
  enabled: boolean
  icon: string
  version: string
  author?: string | undefined
  config: SkillConfigEntry
  /** The runtime can't do without this skill: it is always on. */
  isCore: boolean
  isBundled: boolean
  source?: string | undefined
  baseDir?: string | undefined
  filePath?: string | undefined
}

/** Reads the runtime's list of skills. An entry without a key is left out, since no request could name it. */
export function readRuntimeSkills(
  entries: readonly unknown[],
  configs: Record<string, SkillConfigEntry>,
): SkillListItem[] {
  return entries.flatMap(value => {
    const entry = recordOf(value)
    const text = (name: string) => readText(entry[name])
    const id = text('skillKey')
    if (!id) return []
    const isBundled = Boolean(entry.bundled)
    return [
      {
        id,
        slug: text('slug') ?? id,
        name: text('name') ?? id,
        description: text('description') ?? '',
        enabled: !entry.disabled,
        icon: text('emoji') ?? '📦',
        version: text('version') ?? '1.0.0',
        author: text('author'),
        config: { ...recordOf(entry.config), ...configs[id] },
        isCore: isBundled && Boolean(entry.always),
        isBundled,
        source: text('source'),
        baseDir: text('baseDir'),
        filePath: text('filePath'),
      },
    ]
  })
}

/**
 * Whether the skill lies in the folder of installed skills, so that it can be uninstalled. Others came with the runtime,
 * or belong to a project or another program.
 */
export function isInstalled({ isBundled, baseDir }: SkillListItem, skillsFolder: string): boolean {
  const plain = (path: string) => path.replaceAll('\\', '/').toLowerCase()
  // A skill that was installed without the gateway has no known folder yet.
  return !isBundled && (!baseDir || plain(baseDir).replace(/\/[^/]+\/?$/, '') === plain(skillsFolder))
}

/** The name of the skill's folder. The folder of a skill that was installed without the gateway is named by its slug. */
export const folderNameOf = ({ baseDir = '', slug }: SkillListItem): string =>
  baseDir.split(/[/\\]/).findLast(Boolean) ?? slug

/** Adds the skills installed from the registry, since the runtime needs a while to notice a new one. */
export function addInstalledSkills(
  skills: readonly SkillListItem[],
  installed: readonly (Pick<ClawHubInstalledSkill, 'slug'> & Partial<ClawHubInstalledSkill>)[],
  configs: Record<string, SkillConfigEntry>,
): SkillListItem[] {
  const bySlug = new Map(installed.map(one => [one.slug, one]))
  const completed = skills.map(skill => {
    const found = bySlug.get(skill.id)
    bySlug.delete(skill.id)
    return found
      ? { ...skill, source: skill.source ?? found.source, baseDir: skill.baseDir ?? found.baseDir }
      : skill
  })
  const unnoticed = [...bySlug.values()].map(({ slug, version, source, baseDir }) => ({
    id: slug,
    slug,
    name: slug,
    description: getTranslator('skills')('initializing'),
    enabled: false,
    icon: '⌛',
    version: version || 'unknown',
    config: configs[slug] ?? {},
    isCore: false,
    isBundled: false,
    source,
    baseDir,
  }))
  return [...completed, ...unnoticed]
}

const recordOf = (value: unknown) => (isRecord(value) ? value : {})
