import { useTranslation } from 'react-i18next'
import { canAsk } from '../questions'
import { questionToRegenerate } from '../subjects'
import { useMeetingWorkspaceStore } from '../workspace-store'
import type { Thread } from './threads'

/** "Regenerate the last answer", as the cloud calls it. */
const REGENERATE = '重新生成上一条回答'

/** A note between the messages, about the conversation itself. */
export function SystemNote({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { id, content, actions } = thread.message
  const isRepeatable = useMeetingWorkspaceStore(
    ({ messages }) => actions?.includes(REGENERATE) && questionToRegenerate(messages, id) !== undefined,
  )
  const isLocked = useMeetingWorkspaceStore(state => !canAsk(state))
  const regenerate = useMeetingWorkspaceStore(state => state.regenerate)
  return (
    <p className="message-note">
      {content}{' '}
      {isRepeatable && (
        <button type="button" className="link" disabled={isLocked} onClick={() => void regenerate(id)}>
          {t('meetingWorkspace.conversation.regenerateLast')}
        </button>
      )}
    </p>
  )
}
