import { useEffect, useRef } from 'react'
import { useNetworkOnline } from '../../../shell/cloud/network'
import { useMeetingDataStore } from '../../meeting-data-store'

/** How far below the visible part the end of the list counts as reached. */
const NEAR = '0px 0px 24px'

/** Fetches page after page as long as the end of the list is in view: a page may not even fill the column. */
export function useNextPages() {
  const end = useRef<HTMLDivElement>(null)
  const meetings = useMeetingDataStore(state => state.meetings)
  // A page that was missed without a network is fetched when there is one again.
  const isOnline = useNetworkOnline()
  useEffect(() => {
    if (!end.current) return undefined
    const loadNext = ([entry]: IntersectionObserverEntry[]) => {
      const { meetingLoading, meetingHasNext, meetingPage, fetchMeetingPage } = useMeetingDataStore.getState()
      if (entry?.isIntersecting && !meetingLoading && meetingHasNext)
        void fetchMeetingPage(meetingPage + 1, true)
    }
    const watcher = new IntersectionObserver(loadNext, { root: end.current.parentElement, rootMargin: NEAR })
    watcher.observe(end.current)
    return () => watcher.disconnect()
  }, [meetings, isOnline])
  return end
}
