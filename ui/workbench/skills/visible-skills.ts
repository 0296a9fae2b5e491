import type { SkillListItem } from './skill-list'

export type SkillFilter = 'all' | 'built-in' | 'marketplace'

export const isInFilter = ({ isBundled }: SkillListItem, filter: SkillFilter): boolean =>
  filter === 'all' || isBundled === (filter === 'built-in')

/** Those that the user looks for: the enabled ones first, among them those that the runtime needs. */
export function visibleSkills(
  skills: readonly SkillListItem[],
  search: string,
  filter: SkillFilter,
): SkillListItem[] {
  const wanted = search.trim().toLowerCase()
  const isFound = ({ name, description, id, slug, author = '' }: SkillListItem) =>
    [name, description, id, slug, author].some(text => text.toLowerCase().includes(wanted))
  return skills
    .filter(skill => isInFilter(skill, filter) && isFound(skill))
    .toSorted(
      (a, b) =>
        Number(b.enabled) - Number(a.enabled) ||
        Number(b.isCore) - Number(a.isCore) ||
        a.name.localeCompare(b.name),
    )
}
