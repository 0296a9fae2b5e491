import { toast } from './chrome/toast'
import { sessionSignal } from './cloud/session-token'
import { errorWords } from './host/error-words'

/** Waits for work that the user has started and shows a toast with its outcome, unless the user has signed out. */
export async function tellOutcome(
  work: Promise<unknown>,
  done: string,
  describeFailure = (reason: string): string => reason,
): Promise<boolean> {
  const session = sessionSignal()
  try {
    await work
    if (!session.aborted) toast.success(done)
    return true
  } catch (error) {
    if (!session.aborted) toast.error(describeFailure(errorWords(error)))
    return false
  }
}
