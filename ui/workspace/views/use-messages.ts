import { useSyncExternalStore } from 'react'
import { useMeetingWorkspaceStore } from '../workspace-store'

/** An answer grows more often than the screen is drawn. */
function oncePerFrame(changed: () => void): () => void {
  let frame = 0
  const draw = () => {
    frame = 0
    changed()
  }
  const stop = useMeetingWorkspaceStore.subscribe((state, before) => {
    if (state.messages !== before.messages) frame ||= requestAnimationFrame(draw)
  })
  return () => {
    cancelAnimationFrame(frame)
    stop()
  }
}

/** The conversation's messages, at most once a frame. */
export const useMessages = () =>
  useSyncExternalStore(oncePerFrame, () => useMeetingWorkspaceStore.getState().messages)
