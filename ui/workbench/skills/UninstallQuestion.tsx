import { useTranslation } from 'react-i18next'
import { DeleteQuestion } from '../DeleteQuestion'
import { uninstallSkill } from './skill-actions'
import type { SkillListItem } from './skill-list'

/** Asks before a skill's folder is deleted, which may hold the user's own work. */
export function UninstallQuestion({ skill, onClose }: { skill: SkillListItem; onClose: () => void }) {
  const { t } = useTranslation('skills')
  return (
    <DeleteQuestion
      message={t('uninstallConfirm', { name: skill.name })}
      onConfirm={() => uninstallSkill(skill).finally(onClose)}
      onCancel={onClose}
    />
  )
}
