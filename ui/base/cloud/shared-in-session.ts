import { pause } from '../pause'
import { sessionSignal } from './session-token'

const PAUSE_MS = 600

interface Asking {
  signal: AbortSignal
  showError: boolean
}

/**
 * A way to load something that belongs to the signed-in user. Callers at the same time share one run, and it ends
 * with the session. Many failures are over a moment later: the user hears only of the second one.
 */
export function sharedInSession<T>(ask: (options: Asking) => Promise<T>): () => Promise<T> {
  let running: { session: AbortSignal; answer: Promise<T> } | undefined
  return () => {
    const session = sessionSignal()
    if (running?.session === session) return running.answer
    const run = { session, answer: askTwice(ask, session) }
    const end = () => {
      if (running === run) running = undefined
    }
    run.answer.then(end, end)
    running = run
    return run.answer
  }
}

async function askTwice<T>(ask: (options: Asking) => Promise<T>, signal: AbortSignal): Promise<T> {
  try {
    return await ask({ signal, showError: false })
  } catch (error) {
    if (signal.aborted) throw error
    await pause(PAUSE_MS, signal)
    return ask({ signal, showError: true })
  }
}
