import { useLayoutEffect } from 'react'
import { useStickToBottom } from 'use-stick-to-bottom'

/**
 * Keeps a list at its end while it grows, until the reader scrolls away. Each new key is another list:
 * it appears at its end at once, without a scroll through all of it.
 */
export function useBottomPinnedScroll(key: string, { resize = 'smooth' as 'smooth' | 'instant' } = {}) {
  const pinner = useStickToBottom({ initial: 'instant', resize })
  const { scrollRef } = pinner

  useLayoutEffect(() => {
    const container = scrollRef.current
    if (!container) return
    container.style.visibility = 'hidden'
    const show = () => container.style.removeProperty('visibility')
    // Two frames: rows that are measured when they are drawn have their height then.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        container.scrollTop = container.scrollHeight
        setTimeout(show)
      })
    })
    return () => {
      cancelAnimationFrame(frame)
      show()
    }
  }, [key, scrollRef])

  return pinner
}
