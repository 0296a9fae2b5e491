import { CircleAlert } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { canRetry } from '../retry'
import { useMeetingWorkspaceStore } from '../workspace-store'
import type { Thread } from './threads'

/** What went wrong, and what the cloud offers to do about it. */
export function ErrorCard({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { id, content, actions = [] } = thread.message
  const isLocked = useMeetingWorkspaceStore(() => !canRetry(id))
  const { retryActiveTask, reviseQuestion, applySessionScope } = useMeetingWorkspaceStore.getState()

  /** What each button does, by the cloud's own words for it. */
  const remedies: Record<string, () => void> = {
    重试: () => void retryActiveTask(id),
    继续分析() {
      toast(t('meetingWorkspace.conversation.scopeReduced'))
      const { sessionScope } = useMeetingWorkspaceStore.getState()
      void applySessionScope(sessionScope).then(() => retryActiveTask(id))
    },
    扩大时间范围: () => reviseQuestion(id),
    缩小范围: () => reviseQuestion(id),
  }
  return (
    <div className="trouble" role="alert">
      <CircleAlert className="icon" />
      <p>{content}</p>
      {actions.length > 0 && (
        <div className="trouble-buttons">
          {actions.map(action => {
            const label = t(`meetingWorkspace.remedies.${action}`, { defaultValue: action })
            return (
              <Button
                key={action}
                variant="soft"
                small
                disabled={isLocked && action in remedies}
                onClick={remedies[action] ?? (() => toast(label))}
              >
                {label}
              </Button>
            )
          })}
        </div>
      )}
    </div>
  )
}
