import { pause } from '../base/pause'

/**
 * Runs `work` once at a time, with a pause after each run. Calls that come during a run or its pause share the next run:
 * the one under way began before them, and may already have read what has changed since.
 */
export function damped(work: () => Promise<void>, pauseMs: number): () => Promise<void> {
  let running: Promise<void> | undefined
  let next: Promise<void> | undefined
  const start = () => {
    const run = work()
    const rest = () => pause(pauseMs)
    running = run.then(rest, rest).then(() => void (running = undefined))
    return run
  }
  return () => {
    if (!running) return start()
    next ??= running.then(() => {
      next = undefined
      return start()
    })
    return next
  }
}
