import { Check, CircleAlert } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { WorkspaceTask } from '#contract/meeting-workspace'
import { expectsOutline } from '../subjects'
import { AnswerCard } from './AnswerCard'
import { ErrorCard } from './ErrorCard'
import { OutlineCard } from './OutlineCard'
import { ProgressLine, WaitingStep } from './ProgressLine'
import { ResultCard } from './ResultCard'
import { taskLabel } from './task-states'
import { childFor, childOf, isStanding, type Thread } from './threads'
import { useIsPending } from './use-is-pending'

const SIGNS = { completed: Check, failed: CircleAlert }

/** One task of a plan, with all that has come of it. */
export function TaskRow({ task, plan, running }: { task: WorkspaceTask; plan: Thread; running: boolean }) {
  const { t } = useTranslation()
  const outline = childFor(plan, task, 'report_outline', 'ppt_outline')
  const answer = childFor(plan, task, 'assistant')
  const result = childFor(plan, task, 'report_result', 'ppt_result')
  const progress = childFor(plan, task, 'task_progress')
  const failure = childFor(plan, task, 'error')
  const isOwn = failure?.message.taskId === task.id
  // An error about the whole plan doesn't concern a task that has brought something.
  const concerns = failure && (isOwn || !(outline ?? answer ?? result))
  const error = concerns && isStanding(plan, failure, outline, answer, result, progress) ? failure : undefined
  const finished = result ?? (outline && childOf(outline, 'report_result', 'ppt_result'))
  const generating = useIsPending(outline?.message.id ?? '') && !finished && !error
  const label = taskLabel(task, {
    running,
    error: error !== undefined,
    outline: outline !== undefined,
    result: (finished ?? answer) !== undefined,
    generating,
  })
  const Sign = SIGNS[label as keyof typeof SIGNS]
  const isAwaited = label === 'running' && !outline
  return (
    <section className="task">
      <h3 className="task-head">
        {task.title}
        <span className={`task-state task-state-${label}`}>
          {Sign && <Sign className="icon" />}
          {t(`meetingWorkspace.conversation.status.${label}`)}
        </span>
      </h3>
      {isAwaited && <Awaited task={task} progress={progress} />}
      {outline && <OutlineCard thread={outline} progress={generating ? progress : undefined} />}
      {result && <ResultCard thread={result} />}
      {answer && <AnswerCard thread={answer} />}
      {error && <ErrorCard thread={error} />}
    </section>
  )
}

function Awaited({ task, progress }: { task: WorkspaceTask; progress: Thread | undefined }) {
  const { t } = useTranslation()
  const isOutline = expectsOutline(task)
  return (
    <>
      {progress ? (
        <ProgressLine thread={progress} />
      ) : (
        <WaitingStep>
          {t(`meetingWorkspace.conversation.${isOutline ? 'generatingOutline' : 'generatingAnswer'}`)}
        </WaitingStep>
      )}
      {isOutline && (
        <div className="skeleton" aria-hidden>
          {[82, 68, 76, 58].map(width => (
            <i key={width} style={{ width: `${width}%` }} />
          ))}
        </div>
      )}
    </>
  )
}
