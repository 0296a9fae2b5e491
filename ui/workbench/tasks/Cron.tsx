import type { CronJobInput, CronJobView } from '#contract/scheduled-tasks'
import { Clock, Plus, RefreshCw } from 'lucide-react'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { Alert } from '../../shell/components/Alert'
import { Button, IconButton } from '../../shell/components/Button'
import { EmptyState } from '../../shell/components/Card'
import { EntryList } from '../../shell/components/Entry'
import { Column, PageHead, Sheet } from '../../shell/components/Page'
import { useBusy } from '../../shell/components/use-busy'
import { LoadingSpinner } from '../../shell/components/Waiting'
import { ConfirmDialog } from '../../shell/dialogs/ConfirmDialog'
import { useGatewayStore } from '../../shell/stores/gateway-store'
import { useCronStore } from './cron-store'
import { CronFigures } from './CronFigures'
import { CronJobCard } from './CronJobCard'
import { CronTaskDialog } from './CronTaskDialog'
import './tasks.css'
import { tellOutcome } from './tell-outcome'

/** What the agent does by itself at given times. */
export function Cron() {
  const { t } = useTranslation('cron')
  const { t: tCommon } = useTranslation()
  const { jobs, loading, error, channels, fetchJobs, fetchChannels, ...actions } = useCronStore()
  const isRunning = useGatewayStore(({ status }) => status.state === 'running')
  const [refreshing, refresh] = useBusy()
  /** Without a `job` a new one is made. */
  const [editor, setEditor] = useState<{ job?: CronJobView }>()
  const [deleting, setDeleting] = useState<CronJobView>()
  const newTask = useRef<HTMLButtonElement>(null)

  // Before the first picture, which would say that there are no tasks.
  useLayoutEffect(() => {
    if (isRunning) void fetchJobs()
  }, [isRunning, fetchJobs])
  // The gateway knows more of the accounts than the configuration.
  useEffect(() => void fetchChannels(), [isRunning, fetchChannels])

  const reload = async () => {
    await Promise.all([fetchJobs(), fetchChannels()])
  }
  const save = (input: CronJobInput) =>
    editor?.job ? actions.updateJob(editor.job.id, input) : actions.createJob(input)
  const remove = async ({ id }: CronJobView) => {
    if (!(await tellOutcome(actions.deleteJob(id), t('toast.deleted')))) return
    flushSync(() => setDeleting(undefined))
    // The button that had the keyboard is gone.
    newTask.current?.focus()
  }

  const isEmpty = jobs.length === 0
  const list = () => {
    if (loading) {
      return (
        <div className="task-waiting">
          <LoadingSpinner size="lg" />
        </div>
      )
    }
    // Nobody knows whether there are any.
    if (isEmpty && error) return null
    return (
      <>
        <Column wide>
          <CronFigures jobs={jobs} />
          {!isEmpty && (
            <EntryList>
              {jobs.map(job => (
                <CronJobCard
                  key={job.id}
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
        <IconButton
          icon={RefreshCw}
          label={t('refresh')}
          busy={refreshing}
          disabled={!isRunning}
          onClick={() => void refresh(reload)}
        />
        <Button
          ref={newTask}
          variant={isEmpty ? 'secondary' : 'primary'}
          icon={Plus}
          disabled={!isRunning}
          onClick={() => setEditor({})}
        >
          {t('newTask')}
        </Button>
      </PageHead>
      <Column wide className="task-alerts">
        {!isRunning && <Alert>{t('gatewayWarning')}</Alert>}
        {error && <Alert tone="danger">{error}</Alert>}
      </Column>
      <div className="scroll flex flex-col">{list()}</div>

      {editor && (
        <CronTaskDialog
          job={editor.job}
          channels={channels}
          onSave={save}
          // Its answer may come when the next one is open.
          onClose={() => setEditor(open => (open === editor ? undefined : open))}
        />
      )}
      {deleting && (
        <ConfirmDialog
          open
          tone="danger"
          variant="destructive"
          title={tCommon('actions.confirm')}
          message={t('card.deleteConfirm')}
          confirmLabel={tCommon('actions.delete')}
          cancelLabel={tCommon('actions.cancel')}
          onConfirm={() => remove(deleting)}
          onCancel={() => setDeleting(undefined)}
        />
      )}
    </Sheet>
  )
}
