import { toast } from '../../base/chrome/toast'
import { logRendererError } from '../../base/host/renderer-log'
import { getTranslator, i18n } from '../../base/i18n/i18n'
import { cloudErrorCode, cloudErrorMessage } from './cloud-messages'

/** The dictionary's text for the code, else the cloud's own words. */
function errorText(group: 'recordWsBizError' | 'meetingWsBizError', message: unknown): string {
  const t = getTranslator()
  const key = `devices.ipc.${group}.${cloudErrorCode(message)}`
  if (i18n.exists(key)) return t(key)
  return t('devices.ipc.meetingVoiceErrorToast', {
    message: cloudErrorMessage(message) || t('devices.ipc.meetingEndReasonUnknownDetail'),
  })
}

/** For an "error" on the socket that the recording is sent over. */
export const recordWsErrorText = (message: unknown): string => errorText('recordWsBizError', message)
/** For an "error" on the socket that the live lines come from. */
export const meetingWsErrorText = (message: unknown): string => errorText('meetingWsBizError', message)

export const logMeetingError = (text: string, details: Record<string, unknown>): void =>
  logRendererError(`[IpcMeetingSessionHost] ${text}`, details)

export function toastAndLogMeetingError(text: string, details: Record<string, unknown>): void {
  toast.error(text)
  logMeetingError(text, details)
}
