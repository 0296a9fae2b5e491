import { pause } from '../pause'
import { sessionSignal } from './session-token'

const PAUSE_MS = 600

interface Asking {
  signal: AbortSignal
  showError: boolean
}

/**
 * Makes a function that loads something of the signed-in user. Simultaneous callers share one request, which ends
 * with the session. After a failure it is sent once more, and only a second failure is shown to the user.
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
