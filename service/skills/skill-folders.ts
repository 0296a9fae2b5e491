import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { isFolderName } from '../core/folders'
import { trimmedText } from '../core/json-object'
import { readTextFile } from '../core/stat-file'
import { getOpenClawSkillsDir } from '../runtime-files/folders'

/** The folder in which the runtime looks for the skill with this slug. */
export const skillFolderOf = (slug: string): string => join(getOpenClawSkillsDir(), slug)

/** Finds the folder of a skill that has one of these names. */
export async function findSkillFolder(
  names: readonly unknown[],
  preferredFolder: unknown,
): Promise<string | undefined> {
  const preferred = trimmedText(preferredFolder)
  if (preferred && (await isFolder(preferred))) return preferred
  const wanted = names.map(trimmedText).filter(Boolean)
  for (const name of wanted.filter(isFolderName)) {
    if (await isFolder(skillFolderOf(name))) return skillFolderOf(name)
  }
  return findByDisplayName(wanted.map(name => name.toLowerCase()))
}

/** A skill's folder may have another name than the skill itself. */
async function findByDisplayName(wanted: readonly string[]): Promise<string | undefined> {
  const entries = await readdir(getOpenClawSkillsDir(), { withFileTypes: true }).catch(() => [])
  for (const entry of entries.filter(one => one.isDirectory())) {
    const manual = await readTextFile(join(skillFolderOf(entry.name), 'SKILL.md')).catch(() => '')
    if (wanted.includes(frontmatterName(manual).toLowerCase())) return skillFolderOf(entry.name)
  }
  return undefined
}

/** The skill's name in the head of its manual; empty when there is none. */
function frontmatterName(manual: string): string {
  const head = /^---[^\S\n]*\n(.*?)\n---/s.exec(manual)?.[1] ?? ''
  const name = /^[^\S\n]*name[^\S\n]*:(.*)$/m.exec(head)?.[1]?.trim() ?? ''
  return name.replace(/^["']|["']$/g, '').trim()
}

const isFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    found => found.isDirectory(),
    () => false,
  )
