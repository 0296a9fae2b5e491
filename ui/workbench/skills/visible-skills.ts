import type { SkillListItem } from './skill-list'

export type SkillFilter = 'all' | 'built-in' | 'marketplace'

export const isInFilter = ({ isBundled }: SkillListItem, filter: SkillFilter): boolean =>
  filter === 'all' || isBundled === (filter === 'built-in')

export function isFound(
  { name, description, id, slug, author = '' }: SkillListItem,
  search: string,
): boolean {
  const wanted = search.trim().toLowerCase()
  return [name, description, id, slug, author].some(text => text.toLowerCase().includes(wanted))
}

/** Enabled skills first; core skills, which the runtime needs, before the others. */
export const inOrder = (skills: readonly SkillListItem[]): SkillListItem[] =>
  skills.toSorted(
    (a, b) =>
      Number(b.enabled) - Number(a.enabled) ||
      Number(b.isCore) - Number(a.isCore) ||
      a.name.localeCompare(b.name),
  )
