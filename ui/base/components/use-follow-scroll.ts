import { useCallback, useLayoutEffect, useRef, useState, type UIEvent } from 'react'

/** Closer than this to an edge counts as being there. */
export const NEAR_PX = 80

/** For this long a newly opened conversation still finds its height, and jumps to its end without gliding. */
const SETTLING_MS = 500
/** The part of the remaining way that a glide covers with each frame. */
const GLIDE = 0.2

const restBelow = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight
const isAtBottom = (element: HTMLElement) => restBelow(element) <= NEAR_PX

/**
 * Keeps a growing conversation scrolled to its end until the reader scrolls up. Opening another conversation or
 * asking a question scrolls to the end again; anything else that is new only sets `hasNews`.
 */
export function useFollowScroll({
  conversationId,
  isAsking,
  newest,
  onNearTop,
}: {
  conversationId: string | null
  isAsking: boolean
  /** The lowest item of the conversation: when it changes, there is something new. */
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
  const hasContent = useRef(false)
  /** The lowest item at the time when the reader scrolled up. */
  const [left, setLeft] = useState<{ newest: unknown }>()

  /** Scrolls to the end: at once when it is near, as after a new line, else gliding, even while the end moves on. */
  const follow = useCallback(() => {
    following.current = true
    const element = area.current
    if (!element || gliding.current) return
    // What welcomes the reader to an empty conversation is read from its beginning.
    if (!hasContent.current) return void (element.scrollTop = 0)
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
    // While it glides down, the page isn't at the bottom yet, but still follows.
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

  /** The `ref` of the element that grows with the conversation. */
  const content = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return undefined
      hasContent.current = true
      openedAt.current = performance.now()
      let width = element.clientWidth
      const watcher = new ResizeObserver(() => {
        // When the reader unfolds something, the page must not scroll away from it.
        if (unfolding.current) following.current = area.current !== null && isAtBottom(area.current)
        // A new width, as beside an opening drawer, only wraps the text anew: the reader stays at the same words.
        else if (following.current && width === element.clientWidth) follow()
        unfolding.current = false
        width = element.clientWidth
      })
      element.addEventListener('click', ({ target }) => {
        unfolding.current = (target as Element).closest('[aria-expanded]') !== null
      })
      watcher.observe(element)
      // The scrolled area shrinks when the composer below it grows.
      if (element.parentElement) watcher.observe(element.parentElement)
      return () => {
        hasContent.current = false
        watcher.disconnect()
      }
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
