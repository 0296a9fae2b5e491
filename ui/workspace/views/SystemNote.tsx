import { useTranslation } from 'react-i18next'
import { useMeetingWorkspaceStore } from '../workspace-store'
import type { Thread } from './threads'

/** "Regenerate the last answer", as the cloud calls it. */
const REGENERATE = '重新生成上一条回答'

/** A note between the messages, about the conversation itself. */
export function SystemNote({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const regenerate = useMeetingWorkspaceStore(state => state.regenerateLastAssistant)
  const { content, actions } = thread.message
  return (
    <p className="message-note">
      {content}{' '}
      {actions?.includes(REGENERATE) && (
        <button type="button" className="link" onClick={() => void regenerate()}>
          {t('meetingWorkspace.conversation.regenerateLast')}
        </button>
      )}
    </p>
  )
}
