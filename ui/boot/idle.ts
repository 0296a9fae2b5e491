const TIMER_MS = 800

/** Runs a task when the page has nothing else to do, at the latest after `timeoutMs`. Returns a way to cancel it. */
export function runWhenIdle(task: () => void, { timeoutMs = 1500 } = {}): () => void {
  if (typeof requestIdleCallback === 'function') {
    const id = requestIdleCallback(() => task(), { timeout: timeoutMs })
    return () => cancelIdleCallback(id)
  }
  const timer = setTimeout(task, Math.min(timeoutMs, TIMER_MS))
  return () => clearTimeout(timer)
}
