import { useEffect, useLayoutEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useSearchParams } from 'react-router'
import { EmptyState } from '../../base/components/Card'
import { LoadFailed } from '../../base/components/LoadFailed'
import { Sheet } from '../../base/components/Page'
import { SpokenAnswer } from '../../base/components/SpokenAnswer'
import { useFollowScroll } from '../../base/components/use-follow-scroll'
import { LoadingSpinner } from '../../base/components/Waiting'
import { useAgentsStore } from '../agents/agents-store'
import { useMailAssistantStore } from '../mail/mail-assistant-store'
import { GatewayAlert } from '../GatewayAlert'
import { useGatewayComing, useGatewayRunning } from '../use-gateway'
import './chat.css'
import { selectView, useChatStore } from './chat-store'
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
  const { t } = useTranslation()
  useTalks()
  useNewTalk()
  useMailPrompt()
  const key = useChatStore(state => state.currentSessionKey)
  const view = useChatStore(selectView)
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
      <div className="chat conversation" data-empty={view === 'welcome' || undefined}>
        <ChatToolbar />
        <MailSessionBanner />
        <div ref={scroll.area} className="scroll scroll-over" onScroll={scroll.onScroll}>
          {view === 'messages' ? <MessageList key={key} ref={scroll.content} /> : <NoMessages view={view} />}
        </div>
        <SpokenAnswer
          key={key}
          awaited={isAwaited}
          answer={newest?.role === 'user' ? undefined : newest && shownText(newest)}
        />
        <div className="column composer-place">
          <GatewayAlert warning={t('gateway.warning')} />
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

function NoMessages({ view }: { view: Exclude<ReturnType<typeof selectView>, 'messages'> }) {
  const { t } = useTranslation()
  const isGatewayRunning = useGatewayRunning()
  const isGatewayComing = useGatewayComing()
  const { addPrompt, loadHistory } = useChatStore.getState()
  if (view === 'welcome')
    return (
      <ChatWelcome
        onPick={prompt => {
          addPrompt(prompt)
          focusComposer()
        }}
      />
    )
  if (isGatewayComing)
    return (
      <div className="middle">
        <EmptyState text={t('gateway.starting')} />
      </div>
    )
  if (!isGatewayRunning) return null // the alert above the composer says why
  if (view === 'waiting') return <LoadingSpinner size="lg" />
  return (
    <div className="middle">
      <LoadFailed onRetry={() => void loadHistory()} />
    </div>
  )
}

/** Loads the agents, and the talks as soon as the gateway runs. */
function useTalks(): void {
  const isRunning = useGatewayRunning()
  useEffect(() => void useAgentsStore.getState().fetchAgents(), [])
  useLayoutEffect(() => {
    if (isRunning) void useChatStore.getState().connect()
  }, [isRunning])
}

/** The menu's "New Chat" leads to "/chat?new". */
function useNewTalk(): void {
  const [query, setQuery] = useSearchParams()
  const isAsked = query.has('new')
  useLayoutEffect(() => {
    if (!isAsked) return
    setQuery({}, { replace: true })
    useChatStore.getState().newSession()
    focusComposer()
  }, [isAsked, setQuery])
}

/** Begins a new talk with a task from the mail assistant, which waits in the composer until the user sends it. */
function useMailPrompt(): void {
  const prompt = useMailAssistantStore(state => state.pendingPrompt)
  useLayoutEffect(() => {
    const text = prompt && useMailAssistantStore.getState().consumePendingPrompt()
    if (!text) return
    const { newSession, write } = useChatStore.getState()
    newSession()
    write({ text })
  }, [prompt])
}
