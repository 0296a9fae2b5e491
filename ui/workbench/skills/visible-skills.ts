import type { SkillListItem } from './skill-list'

export type SkillFilter = 'all' | 'built-in' | 'marketplace'

export const isInFilter = ({ isBundled }: SkillListItem, filter: SkillFilter): boolean =>
  filter === 'all' || isBundled === (filter === 'built-in')

export function isFound(
  { name, description, id, slug, author = '' }: SkillListItem,
  search: string,
): boolean {
  const wanted = plain(search.trim())
  return [name, description, id, slug, author].some(text => plain(text).includes(wanted))
}

/**
 * The letters without their accents and in capitals, which "i" and "ı", "ß" and "ss" share. Korean syllables and the marks
 * of Japanese letters are put together again: others would be found with them.
 */
const plain = (text: string): string =>
  text
    .normalize('NFKD')
    .replaceAll(/[\u0300-\u036f]/g, '')
    .normalize('NFC')
    .toUpperCase()

/** Enabled skills first; core skills, which the runtime needs, before the others. */
export const inOrder = (skills: readonly SkillListItem[]): SkillListItem[] =>
  skills.toSorted(
    (a, b) =>
      Number(b.enabled) - Number(a.enabled) ||
      Number(b.isCore) - Number(a.isCore) ||
      a.name.localeCompare(b.name),
  )
