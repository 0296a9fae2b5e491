import { lookUpChannel, type ChannelView } from '#contract/messaging-channels'
import type { CronJobView } from '#contract/scheduled-tasks'
import { Check, Clock, Play, Timer, Trash2, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { StatusDot } from '../../base/components/Badge'
import { IconButton } from '../../base/components/Button'
import { Entry } from '../../base/components/Entry'
import { Switch } from '../../base/components/Toggles'
import { useBusy } from '../../base/components/use-busy'
import { errorWords } from '../../base/host/error-words'
import { withLabel } from '../../base/i18n/with-label'
import { tellOutcome } from '../../base/tell-outcome'
import { CHANNEL_META, channelDisplayName } from '../channel-meta'
import { useCronStore } from './cron-store'
import { accountDisplayName } from '../channels/account-name'
import { formatRelativeTime } from './relative-time'
import { describeCronSchedule, formatRunTime } from './schedules'

/** A task with its schedule and its runs. The page opens the dialogs for changing and deleting it. */
export function CronJobCard({
  job,
  channels,
  onOpen,
  onDelete,
}: {
  job: CronJobView
  channels: readonly ChannelView[]
  onOpen: () => void
  onDelete: () => void
}) {
  const { t } = useTranslation('cron')
  const { t: tCommon } = useTranslation()
  const { toggleJob, triggerJob } = useCronStore.getState()
  const [running, run] = useBusy()
  const [turning, toggle] = useBusy()
  const { id, message, enabled, lastRun, nextRun } = job
  const name = job.name || id || t('schedule.unknown')

  const runNow = () =>
    tellOutcome(triggerJob(id), t('toast.triggered'), error => t('toast.failedTrigger', { error }))
  const turn = (on: boolean) =>
    tellOutcome(toggleJob(id, on), t(on ? 'toast.enabled' : 'toast.paused'), () => t('toast.failedUpdate'))
  return (
    <Entry
      sign={<Clock className="icon icon-20" />}
      title={name}
      mark={
        <StatusDot
          tone={enabled ? 'success' : undefined}
          label={t(enabled ? 'stats.active' : 'stats.paused')}
        />
      }
      paused={!enabled}
      onOpen={onOpen}
      tools={
        <>
          <IconButton icon={Play} label={t('card.runNow')} busy={running} onClick={() => void run(runNow)} />
          <IconButton icon={Trash2} danger label={tCommon('actions.delete')} onClick={onDelete} />
          <Switch
            aria-label={name}
            aria-busy={turning}
            checked={enabled}
            onChange={on => void toggle(() => turn(on))}
          />
        </>
      }
    >
      <p className="entry-line">
        <Timer className="icon" />
        {describeCronSchedule(job.schedule, t)}
      </p>
      {message && <p className="task-message line-clamp-2">{message}</p>}
      <p className="task-facts">
        <Destination job={job} channels={channels} />
        {lastRun && (
          <span>
            {withLabel(t('card.last'), formatRelativeTime(lastRun.time))}
            {lastRun.success ? (
              <Check className="icon text-success-text" />
            ) : (
              <X className="icon text-danger-text" />
            )}
            {!lastRun.success && <span className="sr-only">{t('stats.failed')}</span>}
          </span>
        )}
        {nextRun && enabled && <span>{withLabel(t('card.next'), formatRunTime(new Date(nextRun)))}</span>}
      </p>
      {lastRun && !lastRun.success && lastRun.error && (
        <div className="task-error">
          <p className="line-clamp-2">{errorWords(lastRun.error)}</p>
        </div>
      )}
    </Entry>
  )
}

/** The messaging channel and the recipient that get the task's result, if any. */
function Destination({ job, channels }: { job: CronJobView; channels: readonly ChannelView[] }) {
  const { t } = useTranslation('channels')
  const { mode, channel, accountId, to } = job.delivery
  if (mode !== 'announce' || !channel) return null
  const account = channels
    .find(({ channelType }) => channelType === channel)
    ?.accounts.find(one => one.accountId === accountId)
  const recipient = account ? accountDisplayName(account, t) : to
  return (
    <span>
      {lookUpChannel(CHANNEL_META, channel)?.icon} {channelDisplayName(channel)}
      {recipient && ` · ${recipient}`}
    </span>
  )
}
