import { Bot, Check, Copy } from 'lucide-react'
import { memo, useEffect, useState, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { IconButton } from '../../base/components/Button'
import { Markdown } from '../../base/components/Markdown'
import { copyText } from '../../base/host/copy-text'
import { toolCallsOf, type ChatMessage } from './chat-message'
import { ThinkingBlock, ToolCallCard } from './Fold'
import { hasFiles, MessageFiles } from './MessageFiles'
import { formatMessageTime } from './message-time'
import { shownText, thinkingOf } from './shown-text'
import type { ToolStatus } from './tool-status'
import { usePresentMinute } from './use-present-minute'

const COPIED_SHOWN_MS = 2000
/** Drawing a longer text (in characters) would stop the page for a moment. */
const MAX_DRAWN = 100_000

/** One message of a talk. The user's messages stand at the right. */
export const ChatMessageBubble = memo(function ChatMessageBubble({
  message,
  showThinking,
  isStreaming = false,
  tools,
}: {
  message: ChatMessage
  showThinking: boolean
  /** The agent is still writing the message. */
  isStreaming?: boolean
  /** The state of the tools, while the answer that called them is under way. */
  tools?: readonly ToolStatus[]
}) {
  const text = shownText(message)
  const drawn = text.slice(0, MAX_DRAWN)
  const isCut = drawn.length < text.length
  const thinking = showThinking ? thinkingOf(message) : ''
  const calls = toolCallsOf(message)
  if (!text && !thinking && calls.length === 0 && !hasFiles(message)) return null
  if (message.role === 'user')
    return (
      <article className="message message-user">
        <MessageFiles message={message} />
        {text && <div className="bubble">{drawn}</div>}
        {isCut && <RestNotShown />}
        <div className="message-foot">
          <MessageTime timestamp={message.timestamp} />
          {isCut && <CopyButton text={text} />}
        </div>
      </article>
    )
  return (
    <AgentMessage>
      {(thinking || calls.length > 0) && (
        <div className="folds">
          {thinking && <ThinkingBlock text={thinking} />}
          {calls.map((call, place) => (
            <ToolCallCard key={place} call={call} progress={tools?.find(({ id }) => id === call.id)} />
          ))}
        </div>
      )}
      {text && (
        <div className="answer" aria-busy={isStreaming}>
          <Markdown>{drawn}</Markdown>
          {isCut && <RestNotShown />}
        </div>
      )}
      <MessageFiles message={message} />
      {text && (
        <div className="message-foot">
          <MessageTime timestamp={message.timestamp} />
          <CopyButton text={text} />
        </div>
      )}
    </AgentMessage>
  )
})

export const AgentMessage = ({ children }: { children: ReactNode }) => (
  <article className="message message-agent">
    <span className="avatar" aria-hidden>
      <Bot className="icon" />
    </span>
    {children}
  </article>
)

const RestNotShown = () => <small className="muted">{useTranslation('chat').t('restNotShown')}</small>

function MessageTime({ timestamp }: { timestamp: number }) {
  const now = usePresentMinute()
  return (
    timestamp > 0 && (
      <time dateTime={new Date(timestamp).toISOString()}>{formatMessageTime(timestamp, now)}</time>
    )
  )
}

function CopyButton({ text }: { text: string }) {
  const { t } = useTranslation()
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return undefined
    const timer = setTimeout(() => setCopied(false), COPIED_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [copied])
  const copy = () =>
    copyText(text).then(
      () => setCopied(true),
      () => toast.error(t('meetingWorkspace.conversation.copyFailed')),
    )
  return (
    <IconButton
      small
      icon={copied ? Check : Copy}
      label={t(copied ? 'meetingWorkspace.conversation.copied' : 'actions.copy')}
      onClick={() => void copy()}
    />
  )
}
