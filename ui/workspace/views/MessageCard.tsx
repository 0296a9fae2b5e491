import type { ComponentType } from 'react'
import type { WorkspaceRole } from '#contract/meeting-workspace'
import { AnswerCard } from './AnswerCard'
import { ErrorCard } from './ErrorCard'
import { OutlineCard } from './OutlineCard'
import { PlanCard } from './PlanCard'
import { ProgressLine } from './ProgressLine'
import { QuestionBubble } from './QuestionBubble'
import { ResultCard } from './ResultCard'
import { SystemNote } from './SystemNote'
import type { Thread } from './threads'

const cards: Partial<Record<WorkspaceRole, ComponentType<{ thread: Thread }>>> = {
  user: QuestionBubble,
  system: SystemNote,
  error: ErrorCard,
  task_understanding: PlanCard,
  task_progress: ProgressLine,
  report_outline: OutlineCard,
  ppt_outline: OutlineCard,
  report_result: ResultCard,
  ppt_result: ResultCard,
}

/** Shows a message as its role demands, with the messages that stand within it. */
export function MessageCard({ thread }: { thread: Thread }) {
  const Card = cards[thread.message.role] ?? AnswerCard
  return <Card thread={thread} />
}
