import { toast } from 'sonner'
import {
  isCanceledOrHandledError,
  isHttpApiError,
  isNetworkFailureError,
  networkErrorText,
} from '../../shell/cloud/http-api-error'
import { NETWORK_ERROR_TOAST_ID } from '../../shell/cloud/network-error-toast'
import { isBrowserOnline } from '../../shell/cloud/network'
import { getTranslator } from '../../shell/i18n/i18n'
import { EmptyRecordingError, OpusUnsupportedError } from './stored-recording'

const SERVER_TROUBLE = [500, 502, 503, 504]

const isNetworkLikeError = (error: unknown): boolean =>
  !isBrowserOnline() ||
  isNetworkFailureError(error) ||
  (isHttpApiError(error) && SERVER_TROUBLE.includes(error.httpStatus ?? 0))

export function reportPlaybackError(error: unknown): void {
  const t = getTranslator()
  if (isCanceledOrHandledError(error)) return
  if (error instanceof OpusUnsupportedError) toast.error(t('devices.ipc.meetingRecordingPlaybackUnsupported'))
  else if (error instanceof EmptyRecordingError) toast.error(t('devices.ipc.meetingRecordingPlaybackEmpty'))
  else if (isNetworkLikeError(error)) toast.error(networkErrorText(), { id: NETWORK_ERROR_TOAST_ID })
  else {
    const reason = error instanceof Error || error instanceof MediaError ? error.message : String(error)
    toast.error(`${t('devices.ipc.meetingRecordingPlaybackError')}: ${reason}`)
  }
}
