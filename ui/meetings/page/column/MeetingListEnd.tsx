import { useEffect, useRef, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useMeetingDataStore } from '../../meeting-data-store'

/** How far below the visible part the end of the list counts as reached. */
const NEAR = '0px 0px 24px'

/** Stands behind the last meeting of a list: fetches further meetings, or says why there are none. */
export function MeetingListEnd({
  className,
  loading,
  complete,
}: {
  className: string
  loading: ReactNode
  /** Shown once every meeting is listed. */
  complete: ReactNode
}) {
  const { t } = useTranslation()
  const state = useMeetingDataStore(({ meetingListState }) => meetingListState)
  // Until the cache is known to be this user's, it tells nothing.
  const isComplete = useMeetingDataStore(
    ({ meetingDataScopeReady, meetingHasNext }) => meetingDataScopeReady && !meetingHasNext,
  )
  const retry = () => void useMeetingDataStore.getState().reloadMeetings({ force: true })
  return (
    <div ref={useNextPages()} className={className}>
      {state === 'loading' && !isComplete && loading}
      {/* `complete` stays while a loaded list is refreshed. */}
      {state !== 'failed' && isComplete && complete}
      {state === 'failed' && (
        <>
          {t('errors.loadFailed')}{' '}
          <button type="button" className="link" onClick={retry}>
            {t('devices.ipc.meetingDetailRetry')}
          </button>
        </>
      )}
    </div>
  )
}

/** Fetches page after page as long as the end of the list is in view: one page may be too short to fill the column. */
function useNextPages() {
  const end = useRef<HTMLDivElement>(null)
  const meetings = useMeetingDataStore(state => state.meetings)
  const listState = useMeetingDataStore(state => state.meetingListState)
  useEffect(() => {
    if (!end.current || listState !== 'there') return undefined
    const loadNext = ([entry]: IntersectionObserverEntry[]) => {
      if (entry?.isIntersecting) void useMeetingDataStore.getState().loadNextMeetings()
    }
    const watcher = new IntersectionObserver(loadNext, { root: end.current.parentElement, rootMargin: NEAR })
    watcher.observe(end.current)
    return () => watcher.disconnect()
  }, [meetings, listState])
  return end
}
