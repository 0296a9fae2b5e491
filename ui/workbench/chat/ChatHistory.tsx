import { ChevronDown, SquarePen, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { CollapseColumnButton } from '../../base/chrome/ColumnButtons'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { LoadFailed } from '../../base/components/LoadFailed'
import { errorWords } from '../../base/host/error-words'
import { useAgentsStore } from '../agents/agents-store'
import { DeleteQuestion } from '../DeleteQuestion'
import { useGatewayRunning } from '../use-gateway'
import { useChatStore } from './chat-store'
import { focusComposer } from './composer-focus'
import './history.css'
import { getHistoryBucket, HISTORY_BUCKETS, type HistoryBucket } from './history-buckets'
import { agentIdFromSessionKey, isMainSession, openedAt } from './session-keys'
import type { ChatSession } from './session-list'
import { usePresentMinute } from './use-present-minute'

/** The column between the rail and the chat: a button for a new talk, and the list of all talks. */
export function ChatHistory() {
  const { t } = useTranslation()
  const startNew = () => {
    const { messages, newSession } = useChatStore.getState()
    if (messages.length > 0) newSession()
    focusComposer()
  }
  return (
    <aside className="list-column">
      <div className="list-column-head">
        <Button variant="secondary" icon={SquarePen} className="spacer" onClick={startNew}>
          {t('sidebar.newChat')}
        </Button>
        <CollapseColumnButton label={t('sidebar.collapseSecondary')} />
      </div>
      <h2 className="list-column-title">{t('sidebar.chatHistory')}</h2>
      <SessionList />
    </aside>
  )
}

function SessionList() {
  const { t } = useTranslation()
  const { t: tChat } = useTranslation('chat')
  const sessions = useListedSessions()
  const state = useChatStore(store => store.sessionsState)
  const activity = useChatStore(store => store.sessionLastActivity)
  const isRunning = useGatewayRunning()
  const now = usePresentMinute()
  const current = useChatStore(store => store.currentSessionKey)
  /** The group that the user has opened or closed. It counts until another talk is opened, whose own group then opens. */
  const [chosen, setChosen] = useState<{ current: string; bucket: HistoryBucket | undefined }>()
  const [deleted, setDeleted] = useState<ChatSession>()

  if (sessions.length === 0) {
    if (state === 'failed') return <LoadFailed onRetry={() => void useChatStore.getState().loadSessions()} />
    const isWaiting = state === 'waiting' && isRunning
    return isWaiting ? null : <p className="list-empty">{t('sidebar.noChatsYet')}</p>
  }

  const timeOf = (key: string) => activity[key] ?? openedAt(key)
  const newestFirst = sessions.toSorted((a, b) => timeOf(b.key) - timeOf(a.key))
  const buckets = HISTORY_BUCKETS.map(bucket => ({
    bucket,
    talks: newestFirst.filter(({ key }) => getHistoryBucket(timeOf(key), now) === bucket),
  })).filter(({ talks }) => talks.length > 0)
  const own = buckets.find(({ talks }) => talks.some(({ key }) => key === current)) ?? buckets[0]
  const open = chosen?.current === current ? chosen.bucket : own?.bucket
  return (
    <div className="list">
      {buckets.map(({ bucket, talks }) => (
        <section key={bucket} className="contents">
          <button
            type="button"
            className="bucket"
            aria-expanded={bucket === open}
            onClick={() => setChosen({ current, bucket: bucket === open ? undefined : bucket })}
          >
            {tChat(`historyBuckets.${bucket}`)}
            <span>{talks.length}</span>
            <ChevronDown className="icon" />
          </button>
          {bucket === open &&
            talks.map(session => (
              <SessionRow
                key={session.key}
                session={session}
                isAskedAbout={session.key === deleted?.key}
                onDelete={() => setDeleted(session)}
              />
            ))}
        </section>
      ))}
      {deleted && <DeleteSessionDialog session={deleted} onClose={() => setDeleted(undefined)} />}
    </div>
  )
}

/** An agent's main talk always exists, but is listed only once something was said in it. */
function useListedSessions(): readonly ChatSession[] {
  const sessions = useChatStore(state => state.sessions)
  const unsaid = useChatStore(({ currentSessionKey: key, messages, sessionLastActivity }) =>
    isMainSession(key) && messages.length === 0 && !sessionLastActivity[key] ? key : undefined,
  )
  return unsaid ? sessions.filter(({ key }) => key !== unsaid) : sessions
}

function useSessionLabel({ key, label, displayName }: ChatSession): string {
  const { t } = useTranslation()
  const known = useChatStore(({ sessionLabels }) => sessionLabels[key]) ?? label ?? displayName
  if (known) return known
  // A talk without a name has no messages yet.
  if (openedAt(key) > 0) return t('sidebar.newChat')
  return isMainSession(key) ? t('sidebar.chat') : key
}

function SessionRow({
  session,
  isAskedAbout,
  onDelete,
}: {
  session: ChatSession
  /** The row stays marked while the user is asked whether to delete its talk. */
  isAskedAbout: boolean
  onDelete: () => void
}) {
  const { t } = useTranslation()
  const label = useSessionLabel(session)
  const agentId = agentIdFromSessionKey(session.key)
  const agent = useAgentsStore(state => state.agents.find(({ id }) => id === agentId)?.name ?? agentId)
  const isCurrent = useChatStore(state => state.currentSessionKey === session.key)
  return (
    <div className="session" data-asked={isAskedAbout || undefined}>
      <button
        type="button"
        className="row"
        aria-current={isCurrent || undefined}
        onClick={() => useChatStore.getState().switchSession(session.key)}
      >
        <span className="row-title" title={label}>
          {label}
        </span>
        <span className="row-meta truncate">{agent}</span>
      </button>
      {/* There may be hundreds of rows: a tooltip of our own in each would hold up the page's opening. */}
      <button type="button" className="icon-button" title={t('sidebar.deleteSession')} onClick={onDelete}>
        <Trash2 className="icon" />
      </button>
    </div>
  )
}

function DeleteSessionDialog({ session, onClose }: { session: ChatSession; onClose: () => void }) {
  const { t } = useTranslation()
  const label = useSessionLabel(session)
  const [name] = useState(label)
  const remove = async () => {
    await useChatStore.getState().deleteSession(session.key)
    onClose()
  }
  return (
    <DeleteQuestion
      message={t('sidebar.deleteSessionConfirm', { label: name })}
      onConfirm={remove}
      onCancel={onClose}
      onError={error =>
        toast.error(t('devices.ipc.toastMeetingDeleteFailed', { message: errorWords(error) }))
      }
    />
  )
}
