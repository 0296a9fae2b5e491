import { Lock, Package } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { Entry } from '../../base/components/Entry'
import { Switch } from '../../base/components/Toggles'
import { Tooltip } from '../../base/components/Tooltip'
import { useBusy } from '../../base/components/use-busy'
import { switchSkill } from './skill-actions'
import type { SkillListItem } from './skill-list'
import { SkillSource } from './SkillSource'

/** `memo`, so that switching one of many skills doesn't draw all the others anew. */
export const SkillCard = memo(function SkillCard({
  skill,
  onOpen,
}: {
  skill: SkillListItem
  onOpen: (id: string) => void
}) {
  const { t } = useTranslation('skills', { keyPrefix: 'detail' })
  const [switching, turn] = useBusy()
  const { name, slug, description, icon, version, baseDir, enabled, isCore, isBundled } = skill
  const Mark = isCore ? Lock : Package
  return (
    <Entry
      sign={icon || '🧩'}
      title={name}
      mark={
        <>
          {isBundled && (
            <Tooltip label={t(isCore ? 'coreSystem' : 'bundled')}>
              <span className="skill-mark">
                <Mark className="icon" />
                <span className="sr-only">{t(isCore ? 'coreSystem' : 'bundled')}</span>
              </span>
            </Tooltip>
          )}
          {slug !== name && <code className="skill-slug">{slug}</code>}
        </>
      }
      paused={!enabled}
      onOpen={() => onOpen(skill.id)}
      tools={
        <>
          {version && <span className="skill-version">v{version}</span>}
          <Switch
            aria-label={name}
            aria-busy={switching}
            disabled={isCore}
            checked={enabled}
            onChange={on => void turn(() => switchSkill(skill, on))}
          />
        </>
      }
    >
      <p className="entry-line truncate">{description}</p>
      <p className="skill-path">
        <SkillSource skill={skill} />
        <code className="truncate">{baseDir ?? t('pathUnavailable')}</code>
      </p>
    </Entry>
  )
})
