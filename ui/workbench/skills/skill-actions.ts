/*
 * Carries out what the user asks of skills through the store or the host, and reports the outcome
 * in toasts. Switching one skill and uninstalling leave the report to `tellOutcome`; the other
 * actions catch errors themselves. Batch switching and installing take the session's signal before
 * their first await, so that a result arriving after that session's end raises no toast for the
 * batch or the failed installation.
 */
import { toast } from '../../base/chrome/toast'
import { sessionSignal } from '../../base/cloud/session-token'
import { errorWords } from '../../base/host/error-words'
import { apiRequest } from '../../base/host/api-request'
import { callRoute } from '../../base/host/host-api'
import { trackUiMetric } from '../../base/host/ui-metrics'
import { getTranslator } from '../../base/i18n/i18n'
import { withLabel } from '../../base/i18n/with-label'
import { tellOutcome } from '../../base/tell-outcome'
import type { SkillListItem } from './skill-list'
import { useSkillsStore } from './skills-store'

const t = getTranslator('skills')
/**
 * The function is kept, not its result, so each `store()` reads the current state.
 */
const store = useSkillsStore.getState

/** Tells the user what was tried, then why it failed. */
const tellFailure = (what: string, error: unknown) =>
  toast.error(withLabel(t(`toast.${what}`), errorWords(error)))

const ADVICE_MS = 10_000

/**
 * Disabling a core skill rejects in the store before any request is sent.
 */
const setEnabled = ({ id }: SkillListItem, enabled: boolean) =>
  enabled ? store().enableSkill(id) : store().disableSkill(id)

export const switchSkill = (skill: SkillListItem, enabled: boolean): Promise<boolean> =>
  tellOutcome(setEnabled(skill, enabled), t(enabled ? 'toast.enabled' : 'toast.disabled'))

/** Switches one skill after another. A skill that fails stays as it is and doesn't keep the others back. */
export async function switchSkills(skills: readonly SkillListItem[], enabled: boolean): Promise<void> {
  const session = sessionSignal()
  // Core skills are left out in both directions, as are skills already in the wanted state. Of
  // three visible skills, one core and one already enabled, enabling touches one, and `total` is
  // 1.
  const targets = skills.filter(skill => !skill.isCore && skill.enabled !== enabled)
  if (targets.length === 0) {
    return void toast.info(t(enabled ? 'toast.noBatchEnableTargets' : 'toast.noBatchDisableTargets'))
  }
  let succeeded = 0
  for (const skill of targets) {
    try {
      await setEnabled(skill, enabled)
      succeeded++
    } catch (error) {
      console.warn(`The skill ${skill.id} stays as it is:`, error)
    }
  }
  const total = targets.length
  // Sent even if the session has ended; only the toasts below are held back. With five targets and
  // two failures it reports total 5 and succeeded 3, and the user gets the partial warning.
  trackUiMetric('skills.batch_toggle', { enable: enabled, total, succeeded })
  if (session.aborted) return
  if (succeeded < total) toast.warning(t('toast.batchPartial', { success: succeeded, total }))
  else toast.success(t(enabled ? 'toast.batchEnabled' : 'toast.batchDisabled', { count: succeeded }))
}

export async function installSkill(slug: string, skillsFolder: string): Promise<void> {
  const session = sessionSignal()
  try {
    await store().installSkill(slug)
  } catch (error) {
    if (session.aborted) return
    // The store rejects with a text key as `message` and the original error as `cause`. The two
    // keys below have advice of their own that names the folder; for any other key the cause
    // supplies the words.
    const { message, cause } = error as Error
    const advice = ['installTimeoutError', 'installRateLimitError'].includes(message)
    if (advice) toast.error(t(`toast.${message}`, { path: skillsFolder }), { duration: ADVICE_MS })
    else tellFailure('failedInstall', cause)
    return
  }
  // Installing and enabling are two steps. If the second fails, the skill stays installed, and the
  // message says so instead of calling the installation failed.
  await tellOutcome(store().enableSkill(slug), t('toast.installed'), reason =>
    withLabel(t('toast.onlyInstalled'), reason),
  )
}

export const uninstallSkill = (skill: SkillListItem): Promise<boolean> =>
  tellOutcome(store().uninstallSkill(skill), t('toast.uninstalled'), reason =>
    withLabel(t('toast.failedUninstall'), reason),
  )

/** Opens the folder of all skills. If it is missing, we say so ourselves: the system's own message tells too little. */
export async function openSkillsFolder(): Promise<void> {
  const isMissing = (reason: string) => /no such file|not found|failed to open/i.test(reason)
  try {
    // The system's complaint comes back as text, not as a rejection, so both ways must be handled.
    // No text means the folder opened, and nothing is said.
    const reason = await apiRequest('shell:openPath', await apiRequest('openclaw:getSkillsDir'))
    if (isMissing(reason)) toast.error(t('toast.failedFolderNotFound'))
    else if (reason) tellFailure('failedOpenFolder', reason)
  } catch (error) {
    tellFailure('failedOpenFolder', error)
  }
}

/** Opens the skill's folder ("path"), or the manual in it ("readme"). */
export async function openSkill(
  { id: skillKey, slug, baseDir }: SkillListItem,
  what: 'path' | 'readme',
): Promise<void> {
  try {
    await callRoute(`POST /api/clawhub/open-${what}`, { body: { skillKey, slug, baseDir } })
    // An opened folder gets no message of its own; only the manual is confirmed.
    if (what === 'readme') toast.success(t('toast.openedEditor'))
  } catch (error) {
    tellFailure(what === 'path' ? 'failedOpenActualFolder' : 'failedEditor', error)
  }
}
