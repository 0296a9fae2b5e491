import { toast } from '../chrome/toast'
import { describeFailure } from './cloud'
import { isCanceledOrHandledError, isHttpApiError, markErrorHandled } from './http-api-error'

/** Says what went wrong, unless the user has read it already or waits for nothing any more. */
export function tellFailure(error: unknown): void {
  if (isCanceledOrHandledError(error)) return
  toast.error(isHttpApiError(error) ? error.message : describeFailure(error))
  markErrorHandled(error)
}
