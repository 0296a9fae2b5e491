import { useTranslation } from 'react-i18next'
import { useShallow } from 'zustand/react/shallow'
import type { WorkspaceTask } from '#contract/meeting-workspace'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { taskMark, usePutAway } from '../put-away'
import { known } from '../run-state'
import { selectBusy } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { ErrorCard } from './ErrorCard'
import { WaitingStep } from './ProgressLine'
import { runningTasks } from './task-states'
import { TaskRow } from './TaskRow'
import { childFor, type Thread } from './threads'
import { useIsPending } from './use-is-pending'

/** The assistant's plan: framed while it waits for the user's decision, then flat above its tasks. */
export function PlanCard({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { id, content, scopeSummary, tasks: planned = [], requiresConfirmation } = thread.message
  const live = useMeetingWorkspaceStore(
    useShallow(({ runState }) => planned.map(task => runState.tasksById[task.id])),
  )
  const putAway = usePutAway(({ ids }) => ids)
  // When a failed task is tried again, the service may also make another outline for a cancelled one.
  const isCancelled = (task: WorkspaceTask) =>
    putAway.includes(taskMark(id, task.id)) && !childFor(thread, task, 'report_outline', 'ppt_outline')
  const tasks = planned.map((task, at): WorkspaceTask => ({
    ...task,
    ...live[at],
    // A run that was found after a reload may know the task only by its progress or its outline.
    ...known({ title: task.title }),
    ...(isCancelled(task) && { status: 'cancelled' }),
  }))
  const busy = useMeetingWorkspaceStore(selectBusy)
  const { confirmTasks, cancelTaskCard } = useMeetingWorkspaceStore.getState()
  const isStarting = useIsPending(id)
  const isAuto = requiresConfirmation === false
  const hasDocuments = thread.children.some(({ message }) => /_(outline|result)$/.test(message.role))
  // A run that carries the plan out names it in its tasks. The plan's own list may name it from the beginning.
  const isCarriedOut = live.some(task => task?.parentMessageId === id)
  // The service needn't note in the plan that it was started, but may call its tasks what only started ones are called.
  const hasBrought = thread.children.some(({ message }) => message.taskId && message.role !== 'task_progress')
  // In `tasks` they may also be completed by the end of the run that has only planned them.
  const isNoted = planned.some(({ status }) => status === 'running' || status === 'completed')
  // A plan whose tasks the service calls cancelled was stopped, and can be started again.
  const hasBegun = isCarriedOut || hasBrought || isNoted || planned.some(isCancelled)
  const isStarted = isAuto || isStarting || hasBegun
  /** The plan's tasks run without the user having pressed "Start". */
  const startedItself = useMeetingWorkspaceStore(
    state => isAuto && state.activeTaskRunId !== null && state.activeRunOperation === 'ask',
  )
  const runId = useMeetingWorkspaceStore(state => state.activeTaskRunId)
  const running = runningTasks(tasks, task => isStarting || (runId !== null && task.runId === runId))
  return (
    <>
      <section className="decision" data-settled={isStarted || undefined}>
        <h2 className="plan-title">{content}</h2>
        {tasks.length > 0 && (
          <>
            <p className="muted plan-count">
              {t('meetingWorkspace.conversation.taskCount', { count: tasks.length })}
            </p>
            <ol className="numbered">
              {tasks.map(task => (
                <li key={task.id}>{task.title}</li>
              ))}
            </ol>
          </>
        )}
        {scopeSummary && (
          <p className="muted">{t('meetingWorkspace.conversation.analysisScope', { scope: scopeSummary })}</p>
        )}
        {isStarting && !hasDocuments && tasks.length === 0 && (
          <WaitingStep>{t('meetingWorkspace.conversation.executing')}</WaitingStep>
        )}
        {startedItself && !hasDocuments && running.length > 0 && (
          <p className="muted">{t('meetingWorkspace.conversation.autoRunning')}</p>
        )}
        {!isStarted && (
          <div className="decision-buttons">
            <Button disabled={busy} onClick={() => void confirmTasks(id)}>
              {t('meetingWorkspace.conversation.start')}
            </Button>
            <Button
              variant="quiet"
              disabled={busy}
              onClick={() => toast(t('meetingWorkspace.conversation.modifyHint'))}
            >
              {t('meetingWorkspace.conversation.modify')}
            </Button>
            <Button variant="quiet" disabled={busy} onClick={() => cancelTaskCard(id)}>
              {t('meetingWorkspace.actions.cancel')}
            </Button>
          </div>
        )}
        {thread.children
          .filter(({ message }) => message.role === 'error' && !message.taskId)
          .map(error => (
            <ErrorCard key={error.message.id} thread={error} />
          ))}
      </section>
      {isStarted &&
        tasks.map(task => (
          <TaskRow key={task.id} task={task} plan={thread} running={running.includes(task)} />
        ))}
    </>
  )
}
