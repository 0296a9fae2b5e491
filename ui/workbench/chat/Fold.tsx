import { Check, ChevronDown, CircleAlert, Wrench } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Markdown } from '../../base/components/Markdown'
import { classes } from '../../base/components/classes'
import type { ToolCall } from './chat-message'
import { formatToolDuration } from './message-time'
import type { ToolState, ToolStatus } from './tool-status'

/** A line that shows its details when it is clicked. */
function Fold({ className, label, children }: { className?: string; label: ReactNode; children: ReactNode }) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <button
        type="button"
        className={classes('fold', className)}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        {label}
      </button>
      {open && children}
    </>
  )
}

export function ThinkingBlock({ text }: { text: string }) {
  const { t } = useTranslation('chat')
  return (
    <Fold
      label={
        <>
          <ChevronDown className="icon chevron" />
          {t('thinking')}
        </>
      }
    >
      <Markdown>{text}</Markdown>
    </Fold>
  )
}

/** A tool that the agent has called, with its input. `progress` is known only while the answer is under way. */
export function ToolCallCard({ call, progress }: { call: ToolCall; progress: ToolStatus | undefined }) {
  const { name, input, status = progress?.status } = call
  const duration = formatToolDuration(progress?.durationMs)
  const summary = progress?.summary
  return (
    <Fold
      className={status && `fold-${status}`}
      label={
        <>
          <ToolSign status={status} />
          <Wrench className="icon" />
          <code>{name}</code>
          {(duration || summary) && (
            <span className="truncate">
              {summary ? `${duration && `(${duration}) `}${summary}` : duration}
            </span>
          )}
          <ChevronDown className="icon chevron" />
        </>
      }
    >
      {input != null && <ToolInput input={input} />}
    </Fold>
  )
}

/** A component of its own, so that the input is written out only when unfolded: it may be a whole document. */
const ToolInput = ({ input }: { input: unknown }) => (
  <pre className="code">{typeof input === 'string' ? input : JSON.stringify(input, null, 2)}</pre>
)

/** How far a tool is. There is no sign for a tool whose answer never came: nobody knows how it ended. */
function ToolSign({ status }: { status: ToolState | undefined }) {
  const { t } = useTranslation()
  if (!status) return null
  return (
    <>
      {status === 'running' && <span className="spinner" />}
      {status === 'error' && <CircleAlert className="icon" />}
      {status === 'completed' && <Check className="icon" />}
      {status !== 'completed' && <span className="sr-only">{t(`status.${status}`)}</span>}
    </>
  )
}
