import { useCallback, useEffect, type RefObject } from 'react'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { NEAR_PX } from './use-follow-scroll'

/** Loads what was said before: when the reader comes near the top, and while the window isn't full. */
export function useOlderMessages(area: RefObject<HTMLElement | null>, messageCount: number) {
  const hasMore = useMeetingWorkspaceStore(state => state.hasMoreMessages)
  const isLoading = useMeetingWorkspaceStore(state => state.loadingOlderMessages)
  const hasFailed = useMeetingWorkspaceStore(state => state.olderMessagesFailed)

  const load = useCallback(() => {
    // At the very top the browser wouldn't hold on to the message that is read.
    if (area.current?.scrollTop === 0) area.current.scrollBy(0, 1)
    void useMeetingWorkspaceStore.getState().loadOlderMessages()
  }, [area])

  useEffect(() => {
    const { scrollHeight = Infinity, clientHeight = 0 } = area.current ?? {}
    if (hasMore && !isLoading && !hasFailed && scrollHeight - clientHeight <= NEAR_PX) load()
  }, [area, load, hasMore, isLoading, hasFailed, messageCount])

  return () => {
    if (hasMore && !isLoading && area.current && area.current.scrollTop <= NEAR_PX) load()
  }
}
