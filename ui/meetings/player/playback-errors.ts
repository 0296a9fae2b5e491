import { toast } from '../../base/chrome/toast'
import {
  isCanceledOrHandledError,
  isHttpApiError,
  isNetworkFailureError,
} from '../../base/cloud/http-api-error'
import { isBrowserOnline } from '../../base/cloud/network'
import { isServerDown, toastNetworkError } from '../../base/cloud/request-failures'
import { errorWords } from '../../base/host/error-words'
import { getTranslator } from '../../base/i18n/i18n'
import { withLabel } from '../../base/i18n/with-label'
import { EmptyRecordingError, OpusUnsupportedError } from './stored-recording'

const isNetworkLikeError = (error: unknown): boolean =>
  !isBrowserOnline() ||
  isNetworkFailureError(error) ||
  (isHttpApiError(error) && isServerDown(error.httpStatus ?? 0))

export function reportPlaybackError(error: unknown): void {
  const t = getTranslator()
  if (isCanceledOrHandledError(error)) return
  if (error instanceof OpusUnsupportedError) toast.error(t('devices.ipc.meetingRecordingPlaybackUnsupported'))
  else if (error instanceof EmptyRecordingError) toast.error(t('devices.ipc.meetingRecordingPlaybackEmpty'))
  else if (isNetworkLikeError(error)) toastNetworkError()
  else {
    const reason = error instanceof Error || error instanceof MediaError ? error.message : String(error)
    toast.error(withLabel(t('devices.ipc.meetingRecordingPlaybackError'), errorWords(reason)))
  }
}
