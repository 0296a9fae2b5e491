import { Copy, RefreshCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { selectBusy } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { AnswerText } from './AnswerText'
import { copyAnswer } from './copy-answer'
import type { Thread } from './threads'

export function AnswerCard({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { id, content, citations = [], streaming } = thread.message
  const openEvidence = useMeetingWorkspaceStore(state => state.openEvidence)
  // Only the last question can be asked again.
  const isLast = useMeetingWorkspaceStore(
    ({ messages }) => messages.findLast(({ role }) => role === 'assistant')?.id === id,
  )
  const [source] = citations
  return (
    <>
      <AnswerText content={content} citations={citations} growing={streaming} />
      <div className="message-tools">
        {source && (
          <button type="button" className="link" onClick={() => openEvidence(source, citations)}>
            {t('meetingWorkspace.conversation.viewSources', { count: citations.length })}
          </button>
        )}
        <span className="spacer" />
        <IconButton
          icon={Copy}
          label={t('meetingWorkspace.conversation.copy')}
          onClick={() => void copyAnswer(content)}
        />
        {isLast && <RegenerateButton />}
      </div>
    </>
  )
}

function RegenerateButton() {
  const { t } = useTranslation()
  const busy = useMeetingWorkspaceStore(selectBusy)
  const regenerate = useMeetingWorkspaceStore(state => state.regenerateLastAssistant)
  return (
    <IconButton
      icon={RefreshCw}
      label={t('meetingWorkspace.conversation.regenerate')}
      disabled={busy}
      onClick={() => void regenerate()}
    />
  )
}
