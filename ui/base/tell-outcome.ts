import { toast } from './chrome/toast'
import { sessionSignal } from './cloud/session-token'
import { errorWords } from './host/error-words'

/** Waits for what the user has asked for and says how it went: also on another page, but to nobody else. */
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
