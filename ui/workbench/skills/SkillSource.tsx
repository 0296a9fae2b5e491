import { useTranslation } from 'react-i18next'
import { Badge } from '../../base/components/Badge'
import type { SkillListItem } from './skill-list'

const KNOWN_SOURCES: Readonly<Record<string, string>> = {
  'openclaw-bundled': 'bundled',
  'openclaw-managed': 'managed',
  'openclaw-workspace': 'workspace',
  'openclaw-extra': 'extra',
  'agents-skills-personal': 'agentsPersonal',
  'agents-skills-project': 'agentsProject',
}

/** Where a skill comes from. A source for which we have no text is shown by the runtime's name for it. */
export function SkillSource({ skill: { source = '', isBundled } }: { skill: SkillListItem }) {
  const { t } = useTranslation('skills', { keyPrefix: 'source.badge' })
  const name = source.trim().toLowerCase()
  const known = name ? KNOWN_SOURCES[name] : isBundled ? 'bundled' : 'unknown'
  return <Badge>{known ? t(known) : name}</Badge>
}
