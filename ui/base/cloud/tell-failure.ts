import { describeFailure, toastReason } from './cloud'
import { isCanceledOrHandledError, isHttpApiError, markErrorHandled } from './http-api-error'

/** Shows a toast with what went wrong, unless the user has been told or the request was aborted. */
export function tellFailure(error: unknown): void {
  if (isCanceledOrHandledError(error)) return
  toastReason(isHttpApiError(error) ? error.message : describeFailure(error))
  markErrorHandled(error)
}
