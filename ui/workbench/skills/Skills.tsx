/*
 * Draws the skills page from the shared skills store and keeps only the view's own state: search
 * text, chosen tab, opened skill and whether the install sheet is up. The store's list is filtered
 * by tab and search, then sorted by a remembered order of ids, so that switching a skill doesn't
 * move its card. Loading starts when the gateway runs. What appears in place of the cards depends
 * on gateway, loading and error together, and the batch buttons act on the filtered skills, not on
 * the whole list.
 */
import { FolderOpen, Package, Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button, IconButton } from '../../base/components/Button'
import { EmptyState } from '../../base/components/Card'
import { EntryList } from '../../base/components/Entry'
import { SearchInput } from '../../base/components/Input'
import { Column, PageHead } from '../../base/components/Page'
import { FilterTabs } from '../../base/components/Tabs'
import { useBusy } from '../../base/components/use-busy'
import { LoadingSpinner } from '../../base/components/Waiting'
import { apiRequest } from '../../base/host/api-request'
import { knownWords } from '../../base/host/error-words'
import { PageAlerts } from '../PageAlerts'
import { RefreshButton } from '../RefreshButton'
import { RuntimeSheet } from '../RuntimeSheet'
import { useGatewayRunning } from '../use-gateway'
import { InstallSheet } from './InstallSheet'
import { openSkillsFolder, switchSkills } from './skill-actions'
import type { SkillListItem } from './skill-list'
import { SkillCard } from './SkillCard'
import { SkillDetailSheet } from './SkillDetailSheet'
import './skills.css'
import { useSkillsStore } from './skills-store'
import { inOrder, isFound, isInFilter, type SkillFilter } from './visible-skills'

/** The page of the agents' skills: what they can do beside talking. */
export function Skills() {
  const { t } = useTranslation('skills')
  const { skills, loading, error, errorReason, fetchSkills } = useSkillsStore()
  const isRunning = useGatewayRunning()
  const skillsFolder = useSkillsFolder()
  const [search, setSearch] = useState('')
  const [filter, setFilter] = useState<SkillFilter>('all')
  const [installing, setInstalling] = useState(false)
  const [openedId, setOpenedId] = useState<string>()
  const [switching, switchAll] = useBusy()
  const places = useSkillPlaces(skills)
  // While ids have just changed, `places` may lack some of them and `indexOf` gives -1. That order
  // is never seen: `useSkillPlaces` has then set its state, and React renders again before showing
  // anything.
  const visible = skills
    .filter(skill => isInFilter(skill, filter) && isFound(skill, search))
    .toSorted((a, b) => places.indexOf(a.id) - places.indexOf(b.id))
  // Looked up by id in the full list at each render, so the sheet shows the store's current data,
  // stays open when a filter hides the card, and goes away once the skill is removed.
  const opened = skills.find(({ id }) => id === openedId)

  // Only a running gateway knows the skills: without it, an empty list doesn't mean that there are none.
  const isUnknown = !isRunning && skills.length === 0
  // Runs again each time the gateway comes up, so a page opened too early fills itself. The
  // promise can be dropped because `fetchSkills` puts failures into `error` instead of rejecting.
  useEffect(() => {
    if (isRunning) void fetchSkills()
  }, [isRunning, fetchSkills])

  // Ignores the search text, so the numbers on the tabs stay the same while the user types.
  const count = (one: SkillFilter) => skills.filter(skill => isInFilter(skill, one)).length
  // The order of these checks matters. The store starts with `loading` true, so without the first
  // check a stopped gateway could leave the spinner turning. Cards come before the error check, so
  // a failed refresh keeps the old list on screen beneath the alert.
  const list = () => {
    if (isUnknown) return null
    if (loading) return <LoadingSpinner size="lg" />
    if (visible.length > 0) {
      return (
        <Column wide>
          <EntryList>
            {visible.map(skill => (
              <SkillCard key={skill.id} skill={skill} onOpen={setOpenedId} />
            ))}
          </EntryList>
        </Column>
      )
    }
    // When loading has failed, nobody knows whether there are skills.
    if (error) return null
    return <EmptyState icon={Package} text={t(search ? 'noSkillsSearch' : 'noSkillsAvailable')} />
  }
  // `error` is the end of a text key: "fetchTimeoutError" is looked up as
  // "toast.fetchTimeoutError", unless `knownWords` has words for the reason. The detail sheet is
  // keyed by the skill's id, so opening another skill starts it with fresh state.
  return (
    <RuntimeSheet>
      <PageHead wide title={t('title')} subtitle={t('subtitle')}>
        {count('marketplace') > 0 && (
          <IconButton icon={FolderOpen} label={t('openFolder')} onClick={() => void openSkillsFolder()} />
        )}
        <RefreshButton label={t('refresh')} disabled={!isRunning} onRefresh={fetchSkills} />
        <Button icon={Plus} onClick={() => setInstalling(true)}>
          {t('actions.installSkill')}
        </Button>
      </PageHead>
      <PageAlerts
        gatewayWarning={t('gatewayWarning')}
        // While the gateway is down, a failed request has no other reason.
        error={
          isRunning && error
            ? (knownWords(errorReason) ?? t(`toast.${error}`, { path: skillsFolder }))
            : undefined
        }
      />
      <Column wide hidden={isUnknown || loading}>
        <SearchInput className="skills-search" label={t('search')} value={search} onChange={setSearch} />
        <div className="skills-views">
          <FilterTabs
            label={t('title')}
            value={filter}
            options={[
              { value: 'all', label: t('filter.all', { count: count('all') }) },
              { value: 'built-in', label: t('filter.builtIn', { count: count('built-in') }) },
              { value: 'marketplace', label: t('filter.marketplace', { count: count('marketplace') }) },
            ]}
            onChange={setFilter}
          />
          <div>
            {[true, false].map(enabled => (
              <Button
                key={String(enabled)}
                small
                variant="quiet"
                disabled={switching}
                onClick={() => void switchAll(() => switchSkills(visible, enabled))}
              >
                {t(enabled ? 'actions.enableVisible' : 'actions.disableVisible')}
              </Button>
            ))}
          </div>
        </div>
      </Column>
      <div className="scroll flex flex-col">{list()}</div>

      {installing && <InstallSheet skillsFolder={skillsFolder} onClose={() => setInstalling(false)} />}
      {opened && (
        <SkillDetailSheet
          skillsFolder={skillsFolder}
          key={opened.id}
          skill={opened}
          onClose={() => setOpenedId(undefined)}
        />
      )}
    </RuntimeSheet>
  )
}

/** The skills' ids in the list's order. A skill that is switched keeps its place, under the pointer and the keyboard. */
function useSkillPlaces(skills: readonly SkillListItem[]): readonly string[] {
  // Compared as text, because the store makes a new array for every change. Switching "mail" in a
  // list of "mail" and "new" gives another array but the same ids, so the places stay.
  const ids = skills.map(({ id }) => id).join('\n')
  // State is set during rendering, not in an effect, so the old order never reaches the screen.
  // The comparison of ids ends the repetition: on the next pass they are equal.
  const [known, setKnown] = useState({ ids: '', places: [] as readonly string[] })
  // Skills have been added or removed: the list is sorted anew.
  if (known.ids !== ids) setKnown({ ids, places: inOrder(skills).map(({ id }) => id) })
  return known.places
}

/** The folder into which the user can also put skills by hand. */
function useSkillsFolder(): string {
  // This path stands until the host answers, and stays if the request fails.
  const [folder, setFolder] = useState('~/.openclaw/skills')
  useEffect(() => {
    apiRequest('openclaw:getSkillsDir').then(setFolder, (error: unknown) =>
      console.warn('The skills folder isn’t known:', error),
    )
  }, [])
  return folder
}
