import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Progress } from '../../base/components/Progress'
import { progressStage } from './task-states'
import type { Thread } from './threads'

/** How far a task is. */
export function ProgressLine({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { content, tasks } = thread.message
  const [task] = tasks ?? []
  const stage = progressStage(task?.progressLabel || content)
  const label = typeof stage === 'string' ? stage : t(stage.key)
  const percent = task?.progress === undefined ? undefined : Math.min(100, Math.max(0, task.progress))
  return (
    <output className="task-progress">
      {task?.status === 'completed' ? <Check className="icon" /> : <span className="spinner" />}
      <span>
        {label}
        {/* A screen reader says each step, but not each percent. */}
        {percent !== undefined && <span aria-hidden> · {percent}%</span>}
      </span>
      {percent !== undefined && <Progress percent={percent} label={label} />}
    </output>
  )
}

/** Stands in the place of a step's progress until the service reports any. */
export const WaitingStep = ({ children }: { children: string }) => (
  <output className="task-progress">
    <span className="spinner" />
    {children}
  </output>
)
