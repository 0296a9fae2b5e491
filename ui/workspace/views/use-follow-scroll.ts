import { useCallback, useLayoutEffect, useRef, useState, type UIEvent } from 'react'

/** Closer than this to an edge counts as being there. */
export const NEAR_PX = 80

const isAtBottom = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight <= NEAR_PX

/**
 * Keeps a growing conversation at its end, until the reader scrolls up. Another conversation and the
 * reader's own question bring it back there; whatever else is new is only told.
 */
export function useFollowScroll({
  conversationId,
  isAsking,
  newest,
  onNearTop,
}: {
  conversationId: string | null
  isAsking: boolean
  /** The last message: another one means that there is something new. */
  newest: unknown
  /** The reader has scrolled up to the beginning. */
  onNearTop: () => void
}) {
  const area = useRef<HTMLDivElement>(null)
  const following = useRef(true)
  const lastTop = useRef(0)
  /** What was the newest when the reader scrolled up. */
  const [left, setLeft] = useState<{ newest: unknown }>()

  const follow = useCallback((behavior: ScrollBehavior = 'instant') => {
    following.current = true
    area.current?.scrollTo({ top: area.current.scrollHeight, behavior })
  }, [])

  const onScroll = ({ currentTarget: element }: UIEvent<HTMLElement>) => {
    // On its way down it hasn't arrived yet.
    if (isAtBottom(element)) following.current = true
    else if (element.scrollTop < lastTop.current) following.current = false
    lastTop.current = element.scrollTop
    if (!following.current && element.scrollTop <= NEAR_PX) onNearTop()
    setLeft(before => (following.current ? undefined : (before ?? { newest })))
  }

  useLayoutEffect(() => follow(), [conversationId, follow])
  useLayoutEffect(() => {
    if (isAsking) follow()
  }, [isAsking, follow])

  /** Of what grows. */
  const content = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return undefined
      const watcher = new ResizeObserver(() => {
        if (following.current) follow()
      })
      watcher.observe(element)
      return () => watcher.disconnect()
    },
    [follow],
  )

  const toBottom = () => follow(matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth')
  return {
    area,
    content,
    onScroll,
    isAway: left !== undefined,
    hasNews: left && left.newest !== newest,
    toBottom,
  }
}
