import type { CronJobView } from '#contract/scheduled-tasks'
import { Timer } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { Choices } from '../../base/components/Choices'
import { Field, Input } from '../../base/components/Input'
import { takeFocus } from '../../base/components/take-focus'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { withLabel } from '../../base/i18n/with-label'
import { CRON_PRESETS, describeCronSchedule, estimateNextRun, expressionOf, formatRunTime } from './schedules'
import { scheduleOf, type TaskDraft } from './task-draft'

/** The task's schedule: one of the usual times, or a cron expression of the user's own. */
export function ScheduleField({
  draft,
  job,
  error,
  onChange,
}: {
  draft: TaskDraft
  /** The task that is being changed. */
  job: CronJobView | undefined
  error: string | false
  onChange: (changes: Partial<TaskDraft>) => void
}) {
  const { t } = useTranslation('cron')
  const { isCustom, preset, expression } = draft
  const schedule = scheduleOf(draft) ?? ''
  const isKept = schedule !== '' && schedule === expressionOf(job?.schedule)
  const { tz } = (job?.schedule ?? {}) as { tz?: unknown }
  const hint = () => {
    // Only the runtime knows when a schedule in another time zone is due.
    if (!isKept && typeof tz === 'string') return withLabel(t('dialog.timeZone'), tz)
    const nextRun = isKept ? job?.nextRun && new Date(job.nextRun) : estimateNextRun(schedule)
    if (nextRun) return withLabel(t('card.next'), formatRunTime(nextRun))
    return isCustom ? t('dialog.cronPlaceholder') : describeCronSchedule(job?.schedule, t)
  }
  return (
    <Field
      inMargin
      label={t('dialog.schedule')}
      hint={hint()}
      error={error}
      aside={
        <Button small variant="quiet" onClick={() => onChange({ isCustom: !isCustom })}>
          {t(isCustom ? 'dialog.usePresets' : 'dialog.useCustomCron')}
        </Button>
      }
    >
      {isCustom ? (
        <Input
          ref={takeFocus}
          value={expression}
          placeholder={t('dialog.cronPlaceholder')}
          {...tidyWords(halfWidth, typed => onChange({ expression: typed }))}
        />
      ) : (
        <Choices
          label={t('dialog.schedule')}
          value={preset}
          options={CRON_PRESETS.map(({ key, expression: value }) => ({
            value,
            label: t(`presets.${key}`),
            icon: Timer,
          }))}
          onChange={value => onChange({ preset: value })}
        />
      )}
    </Field>
  )
}
