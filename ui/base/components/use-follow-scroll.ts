import { useCallback, useLayoutEffect, useRef, useState, type UIEvent } from 'react'

/** Closer than this to an edge counts as being there. */
export const NEAR_PX = 80
/** Scroll positions are rounded: a page as close as this to its end has nothing below. */
const ROUNDING_PX = 2

/** For this long a newly opened conversation still finds its height, and jumps to its end without gliding. */
const SETTLING_MS = 500
/** The part of the remaining way that a glide covers with each frame. */
const GLIDE = 0.2

/** How the page stands to the end of the conversation. */
interface Place {
  /** "gliding": on the way to the end, even while that moves on. "reading": the reader has left the end. */
  is: 'empty' | 'following' | 'gliding' | 'reading'
  /** The scroll position after the last layout. Only the reader scrolls up from there. */
  top: number
  /** The reader has clicked on something that unfolds: the conversation grows there, not at its end. */
  isUnfolding: boolean
  openedAt: number
}

const restBelow = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
  scrollHeight - scrollTop - clientHeight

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
  const place = useRef<Place>({ is: 'empty', top: 0, isUnfolding: false, openedAt: 0 })
  const [isAway, setAway] = useState(false)
  /** The lowest item at the time when the reader left the end. */
  const [seen, setSeen] = useState(newest)
  if (!isAway && seen !== newest) setSeen(newest)

  const go = useCallback((is: Place['is']) => {
    const wasAway = place.current.is === 'reading'
    // Set again at each step of a wheel, it would make React begin anew with the older messages that it is drawing.
    if (wasAway !== (is === 'reading')) setAway(!wasAway)
    const top = area.current?.scrollTop ?? 0
    return (place.current = { ...place.current, is, top, isUnfolding: false })
  }, [])

  /** Scrolls to the end: at once when it is near, as after a new line, else gliding. */
  const follow = useCallback(() => {
    const element = area.current
    const { is, openedAt } = place.current
    if (!element || is === 'gliding') return
    // What welcomes the reader to an empty conversation is read from its beginning.
    if (is === 'empty') return void (element.scrollTop = 0)
    const jumps =
      restBelow(element) <= NEAR_PX ||
      performance.now() - openedAt < SETTLING_MS ||
      matchMedia('(prefers-reduced-motion: reduce)').matches
    const way = go(jumps ? 'following' : 'gliding')
    const step = () => {
      if (place.current !== way) return
      const rest = restBelow(element)
      if (jumps || rest <= ROUNDING_PX) way.is = 'following'
      else requestAnimationFrame(step)
      element.scrollTop += way.is === 'following' ? rest : Math.max(1, rest * GLIDE)
      way.top = element.scrollTop
    }
    step()
  }, [go])

  const onScroll = ({ currentTarget: element }: UIEvent<HTMLElement>) => {
    const { is, top } = place.current
    const rest = restBelow(element)
    const moved = element.scrollTop - top
    if (is === 'reading') go(rest <= ROUNDING_PX || (moved > 0 && rest <= NEAR_PX) ? 'following' : 'reading')
    // However little it is: while an answer grows, the page would take a slow reader back again and again.
    else if (is !== 'empty' && moved < -1 && rest > ROUNDING_PX) go('reading')
    if (place.current.is === 'reading' && element.scrollTop <= NEAR_PX) onNearTop?.()
  }

  useLayoutEffect(follow, [conversationId, follow])
  useLayoutEffect(() => {
    if (isAsking) follow()
  }, [isAsking, follow])

  /** The `ref` of the element that grows with the conversation, directly inside the scrolled area. */
  const content = useCallback(
    (element: HTMLElement | null) => {
      const scrolled = element?.parentElement
      if (!element || !scrolled) return undefined
      go('following').openedAt = performance.now()
      const page = scrolled.closest<HTMLElement>('.conversation')
      /** What a drawer takes from the conversation. The column of chats narrows the whole page. */
      const widthBeside = () => (page?.offsetWidth ?? 0) - scrolled.offsetWidth
      let beside = widthBeside()
      const look = () => {
        const { is, isUnfolding } = place.current
        // The reader stays with what they unfold, and at the same words beside an opening drawer.
        if (isUnfolding || beside !== widthBeside())
          go(restBelow(scrolled) <= NEAR_PX ? 'following' : 'reading')
        else if (is !== 'reading') follow()
        place.current.top = scrolled.scrollTop
        beside = widthBeside()
      }
      const onWindowResize = () => {
        beside = widthBeside()
        look()
      }
      const watcher = new ResizeObserver(look)
      watcher.observe(element)
      // The scrolled area shrinks when the composer below it grows.
      watcher.observe(scrolled)
      window.addEventListener('resize', onWindowResize)
      element.addEventListener('click', ({ target }) => {
        place.current.isUnfolding = (target as Element).closest('[aria-expanded]') !== null
      })
      return () => {
        go('empty')
        watcher.disconnect()
        window.removeEventListener('resize', onWindowResize)
      }
    },
    [follow, go],
  )

  return { area, content, onScroll, isAway, hasNews: seen !== newest, toBottom: follow }
}
