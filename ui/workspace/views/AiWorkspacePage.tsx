import { ArrowDown, SquarePen } from 'lucide-react'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { PageHead, Sheet } from '../../base/components/Page'
import { useFollowScroll } from '../../base/components/use-follow-scroll'
import { WaitingLine } from '../../base/components/Waiting'
import { useBusy } from '../../base/components/use-busy'
import { useOpenConversation } from '../use-open-conversation'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { EvidenceDrawer } from './EvidenceDrawer'
import { MessageList } from './MessageList'
import { SpokenMessage } from './SpokenMessage'
import { TemplateCenter } from './TemplateCenter'
import { lowestOf, threadsOf } from './threads'
import { loadOlderMessages, useDrawnThreads, useFullWindow } from './use-older-messages'
import { Welcome } from './Welcome'
import './workspace.css'
import { WorkspaceComposer } from './WorkspaceComposer'

/** One conversation about the user's meetings and files. */
export function AiWorkspacePage() {
  useOpenConversation()
  const showsTemplates = useMeetingWorkspaceStore(state => state.sidebarSection === 'templates')
  return (
    <div className="workspace conversation">
      <Sheet>{showsTemplates ? <TemplateCenter /> : <Conversation />}</Sheet>
      {!showsTemplates && <EvidenceDrawer />}
    </div>
  )
}

function Conversation() {
  const { t } = useTranslation()
  const messages = useMeetingWorkspaceStore(state => state.messages)
  const threads = useMemo(() => threadsOf(messages), [messages])
  const drawn = useDrawnThreads(threads)
  const last = threads.at(-1)
  const newest = last && lowestOf(last)
  const conversationId = useMeetingWorkspaceStore(state => state.currentConversationId)
  const isLoading = useMeetingWorkspaceStore(state => state.historyLoading)
  const isAsking = useMeetingWorkspaceStore(
    state => state.composerSubmitting && state.activeRunOperation === 'ask',
  )
  const { newConversation } = useMeetingWorkspaceStore.getState()
  const isBeginningAnew = useMeetingWorkspaceStore(state => state.isBeginningAnew)
  const scroll = useFollowScroll({
    conversationId,
    isAsking,
    newest,
    onNearTop: () => loadOlderMessages(scroll.area.current, drawn === threads),
  })
  useFullWindow(scroll.area, drawn.length)
  return (
    <>
      <PageHead title={t('sidebar.meetingWorkspace')} subtitle={t('meetingWorkspace.subtitle')}>
        <Button
          variant="secondary"
          icon={SquarePen}
          disabled={isLoading}
          busy={isBeginningAnew}
          onClick={() => void newConversation()}
        >
          {t('meetingWorkspace.newConversation')}
        </Button>
      </PageHead>
      <div ref={scroll.area} className="scroll scroll-over" onScroll={scroll.onScroll}>
        {threads.every(({ message }) => message.role === 'system') && <NoMessages />}
        {threads.length > 0 && <MessageList ref={scroll.content} threads={drawn} />}
      </div>
      <SpokenMessage key={conversationId} message={newest} />
      {!isLoading && (
        <WorkspaceComposer>
          {scroll.isAway && (
            <button
              type="button"
              className="to-bottom"
              aria-label={t('meetingWorkspace.scrollToBottom')}
              onClick={scroll.toBottom}
            >
              <ArrowDown className="icon" />
              {scroll.hasNews
                ? t('meetingWorkspace.newItems', { count: 1 })
                : t('meetingWorkspace.scrollToBottom')}
            </button>
          )}
        </WorkspaceComposer>
      )}
    </>
  )
}

function NoMessages() {
  const { t } = useTranslation()
  const isLoading = useMeetingWorkspaceStore(state => state.historyLoading)
  const error = useMeetingWorkspaceStore(state => state.historyError)
  const { bootstrapThread } = useMeetingWorkspaceStore.getState()
  const [isRetrying, retry] = useBusy()
  if (isLoading)
    return (
      <output className="middle self-center">
        <WaitingLine>{t('meetingWorkspace.history.restoreLoading')}</WaitingLine>
      </output>
    )
  if (!error) return <Welcome />
  return (
    <div className="middle empty" role="alert">
      <h2 className="empty-title">{t('meetingWorkspace.history.restoreError')}</h2>
      <p className="muted">{error}</p>
      <Button busy={isRetrying} onClick={() => void retry(bootstrapThread)}>
        {t('meetingWorkspace.history.retry')}
      </Button>
    </div>
  )
}
