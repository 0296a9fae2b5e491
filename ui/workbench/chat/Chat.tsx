import { useEffect, useLayoutEffect } from 'react'
import { LoadFailed } from '../../base/components/LoadFailed'
import { Sheet } from '../../base/components/Page'
import { SpokenAnswer } from '../../base/components/SpokenAnswer'
import { useFollowScroll } from '../../base/components/use-follow-scroll'
import { LoadingSpinner } from '../../base/components/Waiting'
import { useAgentsStore } from '../agents/agents-store'
import { useMailAssistantStore } from '../mail/mail-assistant-store'
import { useGatewayRunning } from '../use-gateway'
import './chat.css'
import { useChatDraft } from './chat-draft'
import { useChatStore } from './chat-store'
import { ChatComposer } from './ChatComposer'
import { ChatError } from './ChatError'
import { ChatToolbar } from './ChatToolbar'
import { ChatWelcome } from './ChatWelcome'
import { focusComposer } from './composer-focus'
import { MailSessionBanner } from './MailSessionBanner'
import { MessageList } from './MessageList'
import { shownText } from './shown-text'

/** A talk with an agent of the runtime. */
export function Chat() {
  useTalks()
  useMailPrompt()
  const key = useChatStore(state => state.currentSessionKey)
  const hasMessages = useChatStore(state => state.messages.length > 0 || state.sending)
  const newest = useChatStore(state => state.messages.at(-1))
  const isAwaited = useChatStore(state => state.sending)
  const isCovered = useChatStore(state => state.refreshing && state.messages.length > 0 && !state.sending)
  const scroll = useFollowScroll({
    conversationId: key,
    isAsking: newest?.role === 'user',
    newest,
  })
  return (
    <Sheet>
      <div className="chat conversation" data-empty={!hasMessages || undefined}>
        <ChatToolbar />
        <MailSessionBanner />
        <div ref={scroll.area} className="scroll scroll-over" onScroll={scroll.onScroll}>
          {hasMessages ? <MessageList key={key} ref={scroll.content} /> : <NoMessages />}
        </div>
        <SpokenAnswer
          key={key}
          awaited={isAwaited}
          answer={newest?.role === 'user' ? undefined : newest && shownText(newest)}
        />
        <div className="column composer-place">
          <ChatError />
          <ChatComposer />
        </div>
        {isCovered && (
          <div className="chat-loading">
            <span>
              <LoadingSpinner />
            </span>
          </div>
        )}
      </div>
    </Sheet>
  )
}

function NoMessages() {
  const isRunning = useGatewayRunning()
  const loading = useChatStore(state => state.loading || (isRunning && state.sessionsState === 'waiting'))
  const hasFailed = useChatStore(state => state.loadFailed)
  if (loading) return <LoadingSpinner size="lg" />
  // While the gateway is stopped, nobody expects to see messages.
  if (hasFailed && isRunning)
    return (
      <div className="middle">
        <LoadFailed onRetry={() => void useChatStore.getState().loadHistory()} />
      </div>
    )
  const begin = (text: string) => {
    useChatDraft.getState().begin(text)
    focusComposer()
  }
  return <ChatWelcome onPick={begin} />
}

/** Loads the agents, and the talks as soon as the gateway runs. */
function useTalks(): void {
  const isRunning = useGatewayRunning()
  useEffect(() => {
    void useAgentsStore.getState().fetchAgents()
    return useChatStore.getState().cleanupEmptySession
  }, [])
  useLayoutEffect(() => {
    if (isRunning) void useChatStore.getState().connect()
  }, [isRunning])
}

/** Puts a task from the mail assistant into the composer, where it waits until the user sends it. */
function useMailPrompt(): void {
  const prompt = useMailAssistantStore(state => state.pendingPrompt)
  useEffect(() => {
    if (prompt) useChatDraft.getState().begin(useMailAssistantStore.getState().consumePendingPrompt() ?? '')
  }, [prompt])
}
