import { startTransition, useEffect, useState, type Ref } from 'react'
import { useTranslation } from 'react-i18next'
import { WaitingLine } from '../../base/components/Waiting'
import { toolCallsOf, type ChatMessage } from './chat-message'
import { AgentMessage, ChatMessageBubble } from './ChatMessageBubble'
import { useChatStore } from './chat-store'
import { shownText, thinkingOf } from './shown-text'

/** More messages than a window shows. */
const DRAWN_AT_ONCE = 12

/** How many of the oldest messages aren't drawn yet: a long talk opens at once, and its past follows bit by bit. */
function useUndrawn(total: number): number {
  const [undrawn, setUndrawn] = useState(Math.max(total - DRAWN_AT_ONCE, 0))
  useEffect(() => {
    if (undrawn > 0) startTransition(() => setUndrawn(undrawn - Math.min(undrawn, DRAWN_AT_ONCE)))
  }, [undrawn])
  return undrawn
}

/** The talk, with the answer that is under way. */
export function MessageList({ ref }: { ref: Ref<HTMLDivElement> }) {
  const messages = useChatStore(state => state.messages)
  const streaming = useChatStore(state => state.streamingMessage)
  const tools = useChatStore(state => state.streamingTools)
  const sending = useChatStore(state => state.sending)
  const showThinking = useChatStore(state => state.showThinking)
  const undrawn = useUndrawn(messages.length)
  const growing = sending && streaming && saysSomething(streaming, showThinking) ? [streaming] : []
  return (
    <div ref={ref} className="column messages">
      {[...messages.slice(undrawn), ...growing].map(message => (
        <ChatMessageBubble
          key={message.key}
          message={message}
          showThinking={showThinking}
          isStreaming={message === streaming}
          tools={hasOneOf(message, tools) ? tools : undefined}
        />
      ))}
      {sending && growing.length === 0 && <Awaited />}
    </div>
  )
}

const saysSomething = (message: ChatMessage, showThinking: boolean) =>
  shownText(message) !== '' ||
  (showThinking && thinkingOf(message) !== '') ||
  message.content.some(({ type }) => type === 'toolCall' || type === 'image')

const hasOneOf = (message: ChatMessage, tools: readonly { id: string }[]) =>
  tools.length > 0 && toolCallsOf(message).some(call => tools.some(({ id }) => id === call.id))

/** Stands in the place of the agent's next message until something of it has come. */
function Awaited() {
  const { t } = useTranslation('chat')
  const pendingFinal = useChatStore(state => state.pendingFinal)
  return (
    <AgentMessage>
      {pendingFinal ? (
        <WaitingLine>{t('processingTools')}</WaitingLine>
      ) : (
        <div className="typing">
          <i />
          <i />
          <i />
        </div>
      )}
    </AgentMessage>
  )
}
