import { useCallback, useLayoutEffect, useRef } from 'react'
import { apiRequest } from '../../base/host/api-request'

/** Keeps the floating window as large as the element that gets the answered reference. */
export function useHudContentSize() {
  const root = useRef<HTMLElement>(null)
  const reported = useRef('')

  const report = useCallback(function report() {
    if (!root.current) return
    // At the edge of the screen the window moves as it grows. The press that opens a list would then be released over
    // an entry, and pick it.
    if (document.querySelector(':active')) return addEventListener('pointerup', report, { once: true })
    // These leave out an enlargement of the page, which the service process adds.
    const { offsetWidth, offsetHeight } = root.current
    const size = { width: Math.max(120, offsetWidth), height: Math.max(44, offsetHeight) }
    if (reported.current === `${size.width}x${size.height}`) return
    reported.current = `${size.width}x${size.height}`
    apiRequest('meetingHud:setContentSize', size).catch(() => undefined)
  }, [])

  // The observer reports only after a drawing, and a window that isn't shown yet doesn't draw.
  useLayoutEffect(report)
  useLayoutEffect(() => {
    if (!root.current) return undefined
    const observer = new ResizeObserver(report)
    observer.observe(root.current)
    // The user may have enlarged the page: it measures the same then, but needs a larger window.
    const reportAgain = () => {
      reported.current = ''
      report()
    }
    addEventListener('resize', reportAgain)
    return () => {
      observer.disconnect()
      removeEventListener('resize', reportAgain)
    }
  }, [report])

  return root
}
