import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Manual {
  /** The name of the skill's folder. */
  slug: string
  name: string
  description: string
  version: string
  emoji: string
  /** The environment variables without which the runtime doesn't tell its agents of the skill. */
  variables: string[]
}

type Metadata = { openclaw?: { requires?: { env?: string[] } } }

/** Reads the heads of the manuals (`SKILL.md`) of all skills in a folder. */
export function readManuals(folder: string): Manual[] {
  const slugs = existsSync(folder) ? readdirSync(folder) : []
  return slugs
    .filter(slug => existsSync(join(folder, slug, 'SKILL.md')))
    .map(slug => {
      const [, head = ''] = readFileSync(join(folder, slug, 'SKILL.md'), 'utf8').split(/^---\r?\n/m)
      const field = (name: string) => new RegExp(`^${name}:(.*)$`, 'm').exec(head)?.[1]?.trim() ?? ''
      return {
        slug,
        name: field('name') || slug,
        description: field('description'),
        version: field('version'),
        emoji: field('emoji'),
        variables: (JSON.parse(field('metadata') || '{}') as Metadata).openclaw?.requires?.env ?? [],
      }
    })
}
