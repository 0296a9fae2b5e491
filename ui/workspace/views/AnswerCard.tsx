import { Copy, RefreshCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { canAsk } from '../questions'
import { questionToRegenerate } from '../subjects'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { AnswerText } from './AnswerText'
import { copyAnswer } from './copy-answer'
import type { Thread } from './threads'

export function AnswerCard({ thread }: { thread: Thread }) {
  const { t } = useTranslation()
  const { id, content, citations = [], streaming } = thread.message
  const openEvidence = useMeetingWorkspaceStore(state => state.openEvidence)
  const isRepeatable = useMeetingWorkspaceStore(
    ({ messages }) => questionToRegenerate(messages, id) !== undefined,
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
        {isRepeatable && <RegenerateButton id={id} />}
      </div>
    </>
  )
}

function RegenerateButton({ id }: { id: string }) {
  const { t } = useTranslation()
  const isLocked = useMeetingWorkspaceStore(state => !canAsk(state))
  const regenerate = useMeetingWorkspaceStore(state => state.regenerate)
  return (
    <IconButton
      icon={RefreshCw}
      label={t('meetingWorkspace.conversation.regenerate')}
      disabled={isLocked}
      onClick={() => void regenerate(id)}
    />
  )
}
