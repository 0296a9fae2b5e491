import { errorText } from '#contract/error-text'
import { isHttpApiError } from '../base/cloud/http-api-error'
import { logRendererError, logRendererInfo, logRendererWarn } from '../base/host/renderer-log'

/*
 * Tells in the application's log what becomes of the conversations. The lines hold ids, roles and numbers, never what
 * somebody has said.
 */

const TAG = '[meeting-workspace]'
export const logInfo = (line: string, details: object): void => logRendererInfo(`${TAG} ${line}`, details)
export const logWarning = (line: string, details: object): void => logRendererWarn(`${TAG} ${line}`, details)
export const logError = (line: string, details: object): void => logRendererError(`${TAG} ${line}`, details)

export const reasonOf = (error: unknown): object => ({
  name: error instanceof Error ? error.name : typeof error,
  message: errorText(error),
  ...(isHttpApiError(error) && {
    httpStatus: error.httpStatus,
    bizCode: error.bizCode,
    networkFailure: error.isNetworkFailure,
  }),
})

/** How many messages there are of each role. */
export function countRoles(messages: readonly { role: string }[]): Record<string, number> {
  const counts: Record<string, number> = {}
  for (const { role } of messages) counts[role] = (counts[role] ?? 0) + 1
  return counts
}
