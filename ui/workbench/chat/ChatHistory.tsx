import { ChevronDown, SquarePen, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useShallow } from 'zustand/react/shallow'
import { CollapseColumnButton } from '../../base/chrome/ColumnButtons'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { LoadFailed } from '../../base/components/LoadFailed'
import { errorWords } from '../../base/host/error-words'
import { useAgentName } from '../agents/use-agent-name'
import { DeleteQuestion } from '../DeleteQuestion'
import { useGatewayNote } from '../use-gateway'
import { useChatStore } from './chat-store'
import { focusComposer } from './composer-focus'
import './history.css'
import { getHistoryBucket, HISTORY_BUCKETS, type HistoryBucket } from './history-buckets'
import { agentIdFromSessionKey, isMainSession, openedAt } from './session-keys'
import type { ChatSession } from './session-list'
import { firstWords, unlistedTalks } from './talk-rules'
import { usePresentMinute } from './use-present-minute'

/** The column between the rail and the chat: a button for a new talk, and the list of all talks. */
export function ChatHistory() {
  const { t } = useTranslation()
  const startNew = () => {
    useChatStore.getState().newSession()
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
  const { t } = useTranslation('chat')
  const sessions = useListedSessions()
  const activity = useChatStore(store => store.sessionLastActivity)
  const now = usePresentMinute()
  const current = useChatStore(store => store.currentSessionKey)
  /** The group that the user has opened or closed. It counts until another talk is opened, whose own group then opens. */
  const [chosen, setChosen] = useState<{ current: string; bucket: HistoryBucket | undefined }>()
  const [deleted, setDeleted] = useState<ChatSession>()

  const timeOf = ({ key, updatedAt = 0 }: ChatSession) => activity[key] || updatedAt
  const newestFirst = sessions.toSorted((a, b) => timeOf(b) - timeOf(a))
  const buckets = HISTORY_BUCKETS.map(bucket => ({
    bucket,
    talks: newestFirst.filter(session => getHistoryBucket(timeOf(session), now) === bucket),
  })).filter(({ talks }) => talks.length > 0)
  const own = buckets.find(({ talks }) => talks.some(({ key }) => key === current)) ?? buckets[0]
  const wanted = chosen?.current === current ? chosen.bucket : own?.bucket
  // A group that has lost its only talk is gone, and the first one opens in its place.
  const open = wanted && (buckets.find(({ bucket }) => bucket === wanted) ?? buckets[0])?.bucket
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
            {t(`historyBuckets.${bucket}`)}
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
      <ListNote isEmpty={sessions.length === 0} />
      {deleted && <DeleteSessionDialog session={deleted} onClose={() => setDeleted(undefined)} />}
    </div>
  )
}

/** Says why talks are missing, or that there are none. */
function ListNote({ isEmpty }: { isEmpty: boolean }) {
  const { t } = useTranslation()
  const state = useChatStore(store => store.sessionsState)
  const gatewayNote = useGatewayNote()
  if (state === 'there') return isEmpty && <p className="list-empty">{t('sidebar.noChatsYet')}</p>
  if (gatewayNote) return <p className="list-empty">{gatewayNote}</p>
  return state === 'failed' && <LoadFailed onRetry={() => void useChatStore.getState().loadSessions()} />
}

/** Later than any other time: the user writes in these talks now. */
const PRESENT = Number.MAX_SAFE_INTEGER

function useListedSessions(): readonly ChatSession[] {
  const sessions = useChatStore(state => state.sessions)
  const unlisted = useChatStore(useShallow(unlistedTalks))
  return useMemo(
    () => [...unlisted.map(key => ({ key, updatedAt: openedAt(key) || PRESENT })), ...sessions],
    [unlisted, sessions],
  )
}

/** Empty while the talk's name is being looked up, so that no other one is seen for a moment. */
function useSessionLabel({ key, label, displayName }: ChatSession): string {
  const { t } = useTranslation()
  const words = useChatStore(state => firstWords(state, key))
  if (words === undefined) return ''
  // The gateway names an agent's main talk after what was said first in it, even if that was deleted.
  const name = isMainSession(key) ? t('sidebar.chat') : displayName || t('sidebar.newChat')
  return words || label || name
}

/** Keeps a line as high as with words. */
const NO_BREAK_SPACE = '\u00a0'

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
  const agent = useAgentName(agentIdFromSessionKey(session.key))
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
          {label || NO_BREAK_SPACE}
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
      onError={error => toast.error(t('chat:errors.notDeleted', { reason: errorWords(error) }))}
    />
  )
}
