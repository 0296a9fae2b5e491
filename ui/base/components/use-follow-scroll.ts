import { useCallback, useLayoutEffect, useRef, useState, type UIEvent } from 'react'

/** Closer than this to an edge counts as being there. */
export const NEAR_PX = 80

/** A conversation that has just been opened finds its height first. */
const SETTLING_MS = 500
/** How much of the way that is left a glide covers with each frame. */
const GLIDE = 0.2

const restBelow = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight
const isAtBottom = (element: HTMLElement) => restBelow(element) <= NEAR_PX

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
  /** What stands lowest: another one means that there is something new. */
  newest: unknown
  /** The reader has scrolled up to the beginning. */
  onNearTop?: () => void
}) {
  const area = useRef<HTMLDivElement>(null)
  const following = useRef(true)
  const lastTop = useRef(0)
  const openedAt = useRef(0)
  const gliding = useRef(false)
  const unfolding = useRef(false)
  /** What was the newest when the reader scrolled up. */
  const [left, setLeft] = useState<{ newest: unknown }>()

  /** A new line shows at once. After a card, and on the way back, the page glides, wherever the end moves meanwhile. */
  const follow = useCallback(() => {
    following.current = true
    const element = area.current
    if (!element || gliding.current) return
    const glide = () => {
      const rest = restBelow(element)
      gliding.current = following.current && rest > 2
      if (gliding.current) requestAnimationFrame(glide)
      if (following.current) element.scrollTop += gliding.current ? Math.max(1, rest * GLIDE) : rest
    }
    const isFresh = performance.now() - openedAt.current < SETTLING_MS
    const isStill = isFresh || matchMedia('(prefers-reduced-motion: reduce)').matches
    if (isStill || isAtBottom(element)) element.scrollTop = element.scrollHeight
    else glide()
  }, [])

  const onScroll = ({ currentTarget: element }: UIEvent<HTMLElement>) => {
    // On its way down it hasn't arrived yet.
    if (isAtBottom(element)) following.current = true
    else if (element.scrollTop < lastTop.current) following.current = false
    lastTop.current = element.scrollTop
    if (!following.current && element.scrollTop <= NEAR_PX) onNearTop?.()
    setLeft(before => (following.current ? undefined : (before ?? { newest })))
  }

  useLayoutEffect(follow, [conversationId, follow])
  useLayoutEffect(() => {
    if (isAsking) follow()
  }, [isAsking, follow])

  /** Of what grows. */
  const content = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return undefined
      openedAt.current = performance.now()
      let width = element.clientWidth
      const watcher = new ResizeObserver(() => {
        // What the reader unfolds stays where they have clicked.
        if (unfolding.current) following.current = area.current !== null && isAtBottom(area.current)
        // Beside an opening drawer the words break anew; the reader stays with those that are read.
        else if (following.current && width === element.clientWidth) follow()
        unfolding.current = false
        width = element.clientWidth
      })
      element.addEventListener('click', ({ target }) => {
        unfolding.current = (target as Element).closest('[aria-expanded]') !== null
      })
      watcher.observe(element)
      // The composer grows, too.
      if (element.parentElement) watcher.observe(element.parentElement)
      return () => watcher.disconnect()
    },
    [follow],
  )

  return {
    area,
    content,
    onScroll,
    isAway: left !== undefined,
    hasNews: left && left.newest !== newest,
    toBottom: follow,
  }
}
