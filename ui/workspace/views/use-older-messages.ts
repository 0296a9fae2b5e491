import { useDeferredValue, useEffect, type RefObject } from 'react'
import { NEAR_PX } from '../../base/components/use-follow-scroll'
import { useMeetingWorkspaceStore } from '../workspace-store'
import type { Thread } from './threads'

/** Loads the next older messages. The store asks for one page at a time, and only while there is one. */
export function loadOlderMessages(area: HTMLElement | null, lastPageIsDrawn = true): void {
  // At the very top the browser wouldn't keep the user's place when messages are added above.
  if (area?.scrollTop === 0) area.scrollBy(0, 1)
  if (lastPageIsDrawn) void useMeetingWorkspaceStore.getState().loadOlderMessages()
}

/**
 * The threads without the older ones that have just arrived: a page of them takes longer to draw than a frame lasts, and
 * the user is scrolling. React adds them as soon as they are drawn.
 */
export function useDrawnThreads(threads: Thread[]): Thread[] {
  const oldest = useDeferredValue(threads[0]?.message.id)
  const first = threads.findIndex(({ message }) => message.id === oldest)
  return first > 0 ? threads.slice(first) : threads
}

/** Loads older messages while there are too few to scroll. After a failure only the user's scrolling tries it again. */
export function useFullWindow(area: RefObject<HTMLElement | null>, messageCount: number): void {
  const canLoad = useMeetingWorkspaceStore(
    state => state.hasMoreMessages && !state.loadingOlderMessages && !state.olderMessagesFailed,
  )
  useEffect(() => {
    const { scrollHeight = 0, clientHeight = 0 } = area.current ?? {}
    if (canLoad && messageCount > 0 && scrollHeight - clientHeight <= NEAR_PX) loadOlderMessages(area.current)
  }, [area, canLoad, messageCount])
}
