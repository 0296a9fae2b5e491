import { SKILL_REGISTRY_URL } from '#contract/build-settings'
import type { ClawHubSkillResult } from '#contract/skills'
import { Download, Package, Trash2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Alert } from '../../base/components/Alert'
import { Badge } from '../../base/components/Badge'
import { Button, IconButton } from '../../base/components/Button'
import { SearchInput } from '../../base/components/Input'
import { halfWidth } from '../../base/components/tidy-words'
import { WaitingLine } from '../../base/components/Waiting'
import { SideSheet } from '../../base/dialogs/SideSheet'
import { withLabel } from '../../base/i18n/with-label'
import { installSkill } from './skill-actions'
import { folderNameOf, isInstalled, type SkillListItem } from './skill-list'
import { useSkillsStore } from './skills-store'
import { UninstallQuestion } from './UninstallQuestion'

const TYPING_MS = 300

export const registryPageOf = (slug: string): string => `${SKILL_REGISTRY_URL}/s/${encodeURIComponent(slug)}`

/** Finds skills in the public registry, and installs them. */
export function InstallSheet({ skillsFolder, onClose }: { skillsFolder: string; onClose: () => void }) {
  const { t } = useTranslation('skills')
  const { searchResults, searching, searchError, searchSkills } = useSkillsStore()
  const [query, setQuery] = useState('')
  const wanted = halfWidth(query).trim()

  // An empty search finds the newest skills, and needn't wait for the user to finish typing.
  useEffect(() => {
    const timer = setTimeout(() => void searchSkills(wanted), wanted ? TYPING_MS : 0)
    return () => clearTimeout(timer)
  }, [wanted, searchSkills])

  return (
    <SideSheet
      title={t('marketplace.installDialogTitle')}
      description={t('marketplace.installDialogSubtitle')}
      head={
        <div className="field-line">
          <SearchInput label={t('searchMarketplace')} value={query} onChange={setQuery} />
          <Button variant="secondary" disabled>
            {withLabel(t('marketplace.sourceLabel'), t('marketplace.sourceClawHub'))}
          </Button>
        </div>
      }
      onClose={onClose}
    >
      {searchError && (
        <Alert tone="danger">
          {searchError === 'rateLimitError'
            ? t('marketplace.searchError')
            : t(`toast.${searchError}`, { path: skillsFolder })}
        </Alert>
      )}
      {searching && <WaitingLine>{t('marketplace.searching')}</WaitingLine>}
      {!searching && !searchError && searchResults.length === 0 && (
        <p className="muted">{t(wanted ? 'marketplace.noResults' : 'marketplace.emptyPrompt')}</p>
      )}
      {!searching && searchResults.length > 0 && (
        <ul className="skill-results">
          {searchResults.map(result => (
            <SkillResult key={result.slug} result={result} skillsFolder={skillsFolder} />
          ))}
        </ul>
      )}
    </SideSheet>
  )
}

function SkillResult({
  result: { slug, name, version, description },
  skillsFolder,
}: {
  result: ClawHubSkillResult
  skillsFolder: string
}) {
  const { t } = useTranslation()
  const { t: tSkills } = useTranslation('skills')
  const present = useSkillsStore(
    ({ skills }) => skills.find(one => one.id === slug) ?? skills.find(one => one.name === name),
  )
  // Uninstalling deletes a folder, and a changed copy has this skill's name, but another folder.
  const isRemovable = present && isInstalled(present, skillsFolder) && folderNameOf(present) === slug
  const [asked, setAsked] = useState<SkillListItem>()
  const isBusy = useSkillsStore(({ installing }) => installing[slug] ?? false)
  return (
    <li>
      <Package className="icon" />
      <div>
        <a className="entry-open" href={registryPageOf(slug)} target="_blank" rel="noreferrer">
          {name}
        </a>
        <p className="entry-line truncate">{description}</p>
      </div>
      <div className="skill-result-tools">
        {version && <span className="skill-version">v{version}</span>}
        {isRemovable ? (
          <IconButton
            icon={Trash2}
            danger
            label={t('actions.uninstall')}
            busy={isBusy}
            onClick={() => setAsked(present)}
          />
        ) : present ? (
          <Badge>{tSkills('tabs.installed')}</Badge>
        ) : (
          <Button
            small
            variant="soft"
            icon={Download}
            busy={isBusy}
            onClick={() => void installSkill(slug, skillsFolder)}
          >
            {t('actions.install')}
          </Button>
        )}
      </div>
      {asked && <UninstallQuestion skill={asked} onClose={() => setAsked(undefined)} />}
    </li>
  )
}
