import { pause } from '../base/pause'

/**
 * Does the work once at a time, with a pause after it. Whoever asks meanwhile gets a run that begins later: what it
 * finds can't be older than the question. All who ask meanwhile share that run.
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
