import type { CronJobView } from '#contract/scheduled-tasks'
import { useTranslation } from 'react-i18next'
import { classes } from '../../base/components/classes'

/** How many tasks there are, and how many are active, paused or failed. */
export function CronFigures({ jobs }: { jobs: readonly CronJobView[] }) {
  const { t } = useTranslation('cron', { keyPrefix: 'stats' })
  const active = jobs.filter(({ enabled }) => enabled).length
  const failed = jobs.filter(({ lastRun }) => lastRun && !lastRun.success).length
  const figures = { total: jobs.length, active, paused: jobs.length - active, failed }
  return (
    <dl className="figures">
      {Object.entries(figures).map(([name, count]) => (
        <div key={name}>
          <dt>{t(name)}</dt>
          <dd className={classes(name === 'failed' && count > 0 && 'text-danger-text')}>{count}</dd>
        </div>
      ))}
    </dl>
  )
}
