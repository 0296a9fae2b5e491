import type { CronJobInput, CronJobView } from '#contract/scheduled-tasks'
import { Clock, Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { EmptyState } from '../../base/components/Card'
import { EntryList } from '../../base/components/Entry'
import { Column, PageHead, Sheet } from '../../base/components/Page'
import { LoadingSpinner } from '../../base/components/Waiting'
import { isReason } from '../../base/host/error-words'
import { pause } from '../../base/pause'
import { tellOutcome } from '../../base/tell-outcome'
import { useChannels } from '../channels/use-channels'
import { DeleteQuestion } from '../DeleteQuestion'
import { PageAlerts } from '../PageAlerts'
import { RefreshButton } from '../RefreshButton'
import { useGatewayRunning } from '../use-gateway'
import { useCronStore } from './cron-store'
import { CronFigures } from './CronFigures'
import { CronJobCard } from './CronJobCard'
import { CronTaskDialog } from './CronTaskDialog'
import './tasks.css'

/** Tasks run by themselves, and the runtime doesn't tell when. */
const REFRESH_MS = 5000

/** While the gateway is off, the page's warning says so, and the next list comes when it runs. */
const shownError = (error: string | undefined) => (isReason(error, 'gatewayOff') ? undefined : error)

/** The page of the scheduled tasks, which the agent does by itself at given times. */
export function Cron() {
  const { t } = useTranslation('cron')
  const { jobs, loading, error, fetchJobs, ...actions } = useCronStore()
  const { channels, fetchChannels } = useChannels()
  const isRunning = useGatewayRunning()
  /** The dialog that is open. Without a `job` it makes a new task. */
  const [editor, setEditor] = useState<{ job?: CronJobView }>()
  const [deleting, setDeleting] = useState<CronJobView>()

  // Without the gateway the tasks come from the runtime's file, if it has one, and are loaded again when it runs.
  useEffect(() => {
    const wanted = new AbortController()
    const followTasks = async () => {
      await fetchJobs()
      while (isRunning) {
        // Counted from the last answer: a new request takes the place of one that still waits, so that none would end.
        await pause(REFRESH_MS, wanted.signal)
        // A failure stays on the page until the user asks again.
        if (!document.hidden && !shownError(useCronStore.getState().error)) await fetchJobs()
      }
    }
    followTasks().catch(() => undefined) // no longer wanted
    return () => wanted.abort()
  }, [isRunning, fetchJobs])

  const save = (input: CronJobInput) =>
    editor?.job ? actions.updateJob(editor.job.id, input) : actions.createJob(input)
  const remove = async ({ id }: CronJobView) => {
    if (await tellOutcome(actions.deleteJob(id), t('toast.deleted'))) setDeleting(undefined)
  }

  const isEmpty = jobs.length === 0
  const list = () => {
    if (loading) return <LoadingSpinner size="lg" />
    // When loading has failed, nobody knows whether there are tasks.
    if (isEmpty && error) return null
    return (
      <>
        <Column wide>
          <CronFigures jobs={jobs} />
          {!isEmpty && (
            <EntryList>
              {jobs.map((job, index) => (
                <CronJobCard
                  // Damaged tasks may lack an id.
                  key={job.id || index}
                  job={job}
                  channels={channels}
                  onOpen={() => setEditor({ job })}
                  onDelete={() => setDeleting(job)}
                />
              ))}
            </EntryList>
          )}
        </Column>
        {isEmpty && (
          <EmptyState icon={Clock} heading="h2" title={t('empty.title')} text={t('empty.description')}>
            <Button disabled={!isRunning} onClick={() => setEditor({})}>
              {t('empty.create')}
            </Button>
          </EmptyState>
        )}
      </>
    )
  }
  return (
    <Sheet>
      <PageHead wide title={t('title')} subtitle={t('subtitle')}>
        <RefreshButton
          label={t('refresh')}
          disabled={!isRunning}
          onRefresh={() => Promise.all([fetchJobs(), fetchChannels()])}
        />
        <Button
          variant={isEmpty && !loading && !error ? 'secondary' : 'primary'}
          icon={Plus}
          disabled={!isRunning}
          onClick={() => setEditor({})}
        >
          {t('newTask')}
        </Button>
      </PageHead>
      <PageAlerts gatewayWarning={t('gatewayWarning')} error={shownError(error)} />
      <div className="scroll flex flex-col">{list()}</div>

      {editor && (
        <CronTaskDialog
          job={editor.job}
          channels={channels}
          onSave={save}
          onClose={() => setEditor(undefined)}
        />
      )}
      {deleting && (
        <DeleteQuestion
          message={t('card.deleteConfirm')}
          onConfirm={() => remove(deleting)}
          onCancel={() => setDeleting(undefined)}
        />
      )}
    </Sheet>
  )
}
