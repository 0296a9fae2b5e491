import { Copy, FileText, FolderOpen } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Badge } from '../../base/components/Badge'
import { Button, IconButton } from '../../base/components/Button'
import { ExternalLink } from '../../base/components/ExternalLink'
import { Field, Input, PasswordInput } from '../../base/components/Input'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { useBusy } from '../../base/components/use-busy'
import { DialogButton, DialogFooter } from '../../base/dialogs/ModalDialog'
import { SideSheet } from '../../base/dialogs/SideSheet'
import { copyText } from '../../base/host/copy-text'
import { withLabel } from '../../base/i18n/with-label'
import { text as readText } from '../../base/read-record'
import { tellOutcome } from '../../base/tell-outcome'
import { EnvironmentRows, environmentOf, rowsOf } from './EnvironmentRows'
import { registryPageOf } from './InstallSheet'
import { openSkill, switchSkill } from './skill-actions'
import { isInstalled, type SkillListItem } from './skill-list'
import { SkillSource } from './SkillSource'
import { useSkillsStore } from './skills-store'
import { UninstallQuestion } from './UninstallQuestion'

/** A skill's folder, API key and environment variables. Refreshing the skills doesn't change what the user has typed. */
export function SkillDetailSheet({
  skill,
  skillsFolder,
  onClose,
}: {
  skill: SkillListItem
  skillsFolder: string
  onClose: () => void
}) {
  const { t } = useTranslation('skills')
  const { id, slug, name, description, icon, version, baseDir, config, enabled, isCore, isBundled } = skill
  const [apiKey, setApiKey] = useState(() => readText(config.apiKey) ?? '')
  const [rows, setRows] = useState(() => rowsOf(config.env))
  const form = { apiKey, env: environmentOf(rows) }
  /** What the form was filled in with, or what it has saved since. */
  const [shown, setShown] = useState(form)
  const [saving, save] = useBusy()
  const [switching, turn] = useBusy()
  const [asked, setAsked] = useState<SkillListItem>()
  const kind = isCore ? 'coreSystem' : isBundled ? 'bundled' : 'userInstalled'

  const saveConfig = async () => {
    const work = useSkillsStore.getState().saveConfig(id, form, shown)
    const describeFailure = (reason: string) => withLabel(t('toast.failedSave'), reason)
    if (await tellOutcome(work, t('detail.configSaved'), describeFailure)) setShown(form)
  }
  const copyPath = () =>
    tellOutcome(copyText(baseDir ?? ''), t('toast.copiedPath'), reason =>
      withLabel(t('toast.failedCopyPath'), reason),
    )
  return (
    <SideSheet
      title={
        <span className="skill-head">
          <span className="entry-sign" aria-hidden>
            {icon || '🔧'}
          </span>
          {name}
          <span className="skill-badges">
            <Badge>v{version}</Badge>
            <Badge>{t(`detail.${kind}`)}</Badge>
          </span>
        </span>
      }
      description={description}
      onClose={onClose}
      footer={
        !isCore && (
          <DialogFooter>
            {isInstalled(skill, skillsFolder) ? (
              <DialogButton variant="danger-quiet" onClick={() => setAsked(skill)}>
                {t('detail.uninstall')}
              </DialogButton>
            ) : (
              <DialogButton
                variant="secondary"
                busy={switching}
                onClick={() => void turn(() => switchSkill(skill, !enabled))}
              >
                {t(enabled ? 'detail.disable' : 'detail.enable')}
              </DialogButton>
            )}
            <DialogButton busy={saving} busyText={t('detail.saving')} onClick={() => void save(saveConfig)}>
              {t('detail.saveConfig')}
            </DialogButton>
          </DialogFooter>
        )
      }
    >
      <Field label={t('detail.source')} aside={<SkillSource skill={skill} />}>
        <div className="field-line">
          <Input code readOnly value={baseDir ?? t('detail.pathUnavailable')} />
          <IconButton
            icon={Copy}
            label={t('detail.copyPath')}
            disabled={!baseDir}
            onClick={() => void copyPath()}
          />
          <IconButton
            icon={FolderOpen}
            label={t('detail.openActualFolder')}
            disabled={!baseDir}
            onClick={() => void openSkill(skill, 'path')}
          />
        </div>
      </Field>
      {!isCore && (
        <>
          <Field label={t('detail.apiKey')} hint={t('detail.apiKeyDesc')}>
            <PasswordInput
              value={apiKey}
              autoComplete="off"
              placeholder={t('detail.apiKeyPlaceholder')}
              {...tidyWords(halfWidth, setApiKey)}
            />
          </Field>
          <EnvironmentRows rows={rows} onChange={setRows} />
        </>
      )}
      {!isBundled && (
        <div className="button-row">
          <ExternalLink href={registryPageOf(slug)}>{t('marketplace.sourceClawHub')}</ExternalLink>
          <Button small variant="quiet" icon={FileText} onClick={() => void openSkill(skill, 'readme')}>
            {t('detail.openManual')}
          </Button>
        </div>
      )}
      {asked && <UninstallQuestion skill={asked} onClose={() => setAsked(undefined)} />}
    </SideSheet>
  )
}
