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
    if (container) container.scrollTop = container.scrollHeight
  }, [key, scrollRef])
  return pinner
}
