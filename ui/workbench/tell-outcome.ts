import { errorText } from '#contract/error-text'
import { toast } from 'sonner'
import { sessionSignal } from '../shell/cloud/session-token'

/** Waits for what the user has asked for and says how it went: also on another page, but to nobody else. */
export async function tellOutcome(
  work: Promise<unknown>,
  done: string,
  describeFailure: (error: unknown) => string = errorText,
): Promise<boolean> {
  const session = sessionSignal()
  try {
    await work
    if (!session.aborted) toast.success(done)
    return true
  } catch (error) {
    if (!session.aborted) toast.error(describeFailure(error))
    return false
  }
}
