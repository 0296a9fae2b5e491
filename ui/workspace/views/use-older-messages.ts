import { useEffect, type RefObject } from 'react'
import { NEAR_PX } from '../../shell/components/use-follow-scroll'
import { useMeetingWorkspaceStore } from '../workspace-store'

/** What was said before. The store asks for one page at a time, and only while there is one. */
export function loadOlderMessages(area: HTMLElement | null): void {
  // At the very top the browser wouldn't hold on to the message that is read.
  if (area?.scrollTop === 0) area.scrollBy(0, 1)
  void useMeetingWorkspaceStore.getState().loadOlderMessages()
}

/** Loads older messages while there are too few to scroll. After a failure only the reader asks again. */
export function useFullWindow(area: RefObject<HTMLElement | null>, messageCount: number): void {
  const canLoad = useMeetingWorkspaceStore(
    state => state.hasMoreMessages && !state.loadingOlderMessages && !state.olderMessagesFailed,
  )
  useEffect(() => {
    const { scrollHeight = 0, clientHeight = 0 } = area.current ?? {}
    if (canLoad && messageCount > 0 && scrollHeight - clientHeight <= NEAR_PX) loadOlderMessages(area.current)
  }, [area, canLoad, messageCount])
}
