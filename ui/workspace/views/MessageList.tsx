import { TriangleAlert } from 'lucide-react'
import { memo, useMemo, type Ref } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { classes } from '../../base/components/classes'
import { WaitingLine } from '../../base/components/Waiting'
import { userLocale } from '../../base/i18n/user-locale'
import { canRetry } from '../retry'
import type { WorkspaceState } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { MessageCard } from './MessageCard'
import type { Thread } from './threads'

export function MessageList({ threads, ref }: { threads: Thread[]; ref: Ref<HTMLDivElement> }) {
  const locale = userLocale()
  const time = useMemo(
    () =>
      new Intl.DateTimeFormat(locale, {
        hour: '2-digit',
        minute: '2-digit',
        hourCycle: 'h23',
      }),
    [locale],
  )
  const isInterrupted = useMeetingWorkspaceStore(state => state.streamStatus === 'interrupted')
  return (
    <div ref={ref} className="column messages" data-interrupted={isInterrupted || undefined}>
      <OlderMessages />
      {threads.map(thread => (
        <Message key={thread.message.id} thread={thread} time={time} />
      ))}
      <Awaited threads={threads} />
      <StreamBand />
    </div>
  )
}

const Message = memo(function Message({ thread, time }: { thread: Thread; time: Intl.DateTimeFormat }) {
  const { role, createdAt } = thread.message
  if (role === 'system') return <MessageCard thread={thread} />
  return (
    <article className={classes('message', role === 'user' && 'message-user')}>
      <MessageCard thread={thread} />
      <time dateTime={new Date(createdAt).toISOString()}>{time.format(createdAt)}</time>
    </article>
  )
})

function OlderMessages() {
  const { t } = useTranslation()
  const isLoading = useMeetingWorkspaceStore(state => state.loadingOlderMessages)
  const hasMore = useMeetingWorkspaceStore(state => state.hasMoreMessages)
  if (isLoading)
    return (
      <div className="messages-older">
        <WaitingLine>{t('meetingWorkspace.conversation.loadingOlder')}</WaitingLine>
      </div>
    )
  return hasMore && <p className="messages-older">{t('meetingWorkspace.conversation.scrollOlder')}</p>
}

/** Whether the last question has no answer at all yet. */
function isAwaited(threads: Thread[], state: WorkspaceState): boolean {
  // The service tells only later what a run from before a reload is for.
  if ((state.activeRunOperation ?? 'ask') !== 'ask' || state.streamStatus === 'interrupted') return false
  return (
    (state.composerSubmitting || state.activeTaskRunId !== null) && threads.at(-1)?.message.role === 'user'
  )
}

function Awaited({ threads }: { threads: Thread[] }) {
  const { t } = useTranslation()
  const awaited = useMeetingWorkspaceStore(state => isAwaited(threads, state))
  return (
    awaited && (
      <output>
        <WaitingLine>{t('meetingWorkspace.conversation.generating')}</WaitingLine>
      </output>
    )
  )
}

/** The line that tells of a broken connection. The run goes on in the cloud meanwhile. */
function StreamBand() {
  const { t } = useTranslation()
  const status = useMeetingWorkspaceStore(state => state.streamStatus)
  const isLocked = useMeetingWorkspaceStore(() => !canRetry())
  const { resumeActiveTask, retryActiveTask } = useMeetingWorkspaceStore.getState()
  if (status === 'reconnecting')
    return (
      <output className="stream-band">
        <span className="spinner" />
        <p>{t('meetingWorkspace.conversation.reconnecting')}</p>
      </output>
    )
  if (status !== 'interrupted') return null
  return (
    <output className="stream-band">
      <TriangleAlert className="icon" />
      <p>{t('meetingWorkspace.conversation.interrupted')}</p>
      <Button variant="quiet" disabled={isLocked} onClick={() => void retryActiveTask()}>
        {t('meetingWorkspace.conversation.retry')}
      </Button>
      <Button onClick={resumeActiveTask}>{t('meetingWorkspace.conversation.reconnect')}</Button>
    </output>
  )
}
