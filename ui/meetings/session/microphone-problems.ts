import { toast } from '../../base/chrome/toast'
import { apiRequest } from '../../base/host/api-request'
import { logRendererError } from '../../base/host/renderer-log'
import { getTranslator } from '../../base/i18n/i18n'
import { isMicNotFoundError, isMicNotReadableError, mediaErrorName } from '../recording/media-errors'
import { toastAndLogMeetingError } from '../connection/cloud-error-texts'

const LONG_TEXT_MS = 14_000

/** Says why no microphone could be opened, and what helps. */
export function tellMicrophoneProblem(error: unknown): void {
  const t = getTranslator()
  const details = { scope: 'IpcMeetingSessionHost', error }
  if (['NotAllowedError', 'PermissionDeniedError'].includes(mediaErrorName(error))) {
    toast.error(t('devices.ipc.micPermissionDenied'))
  } else if (isMicNotReadableError(error)) {
    toast.error(t('devices.ipc.micNotReadableInUse'))
  } else if (isMicNotFoundError(error)) {
    const text = t('devices.ipc.micDeviceNotFound')
    logRendererError(`[IpcMeetingSessionHost] ${text}`, details)
    toast.error(text, {
      duration: LONG_TEXT_MS,
      ...(window.bridge.platform === 'win32' && {
        action: {
          label: t('devices.ipc.openWindowsSoundSettings'),
          onClick: () => void apiRequest('shell:openExternal', 'ms-settings:sound').catch(() => undefined),
        },
      }),
    })
  } else {
    toastAndLogMeetingError(t('devices.ipc.micPermissionFailed'), details)
  }
}
