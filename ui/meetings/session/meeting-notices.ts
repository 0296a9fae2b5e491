import { toast, type ExternalToast } from '../../base/chrome/toast'
import { getTranslator } from '../../base/i18n/i18n'
import { CloudWsAuthErrorCode, type CloudRefusal } from '../connection/cloud-connection'
import { recordWsErrorText, toastAndLogMeetingError } from '../connection/cloud-error-texts'
import { cloudErrorCode, cloudErrorMessage, type CloudMessage } from '../connection/cloud-messages'
import { askMeetingQuestion } from './meeting-questions'
import type { Notice } from './session-rules'

const CREATE_TOAST = 'meetingCreateLoading'
const END_TOAST = 'meetingEndLoading'
const BUSY_TOAST = 'record-ws-busy-recovering'
const NETWORK_TOAST = 'network-status-warning'

const t = getTranslator()
const UNTIL_DISMISSED: ExternalToast = { duration: Infinity }

/** Options of a toast that replaces the one with this id. It goes by itself, unlike the former one. */
const insteadOf = (id: string): ExternalToast => ({ id, duration: undefined })

const NOTICES: Record<Notice, (message?: CloudMessage) => unknown> = {
  started: () => toast.success(t('devices.ipc.toastMeetingStarted'), insteadOf(CREATE_TOAST)),
  createFailed: () => toast.error(t('devices.ipc.toastMeetingError'), { id: CREATE_TOAST }),
  createTimedOut: () => toast.error(t('devices.ipc.toastMeetingCreateTimeout'), { id: CREATE_TOAST }),
  ended: () => toast.success(t('devices.ipc.toastMeetingEnded'), insteadOf(END_TOAST)),
  endedByCloud(message) {
    const reason = cloudErrorMessage(message) || t('devices.ipc.meetingEndReasonUnknownDetail')
    toastAndLogMeetingError(t('devices.ipc.meetingEndReasonToast', { reason }), about(message))
  },
  endedByOutage: () => toast.success(t('devices.ipc.toastMeetingEndedPleaseRestart')),
  deviceOffline: () => toast.warning(t('devices.ipc.toastMeetingEndedDeviceOffline')),
  sessionGone: () => toast.success(t('devices.ipc.toastMeetingEndedPleaseRestart')),
  storageFull: () => askMeetingQuestion('storageFull'),
  cloudError: message => toastAndLogMeetingError(recordWsErrorText(message), about(message)),
  busy: message => toast.warning(recordWsErrorText(message), { id: BUSY_TOAST, ...UNTIL_DISMISSED }),
  busyOver: () => toast.dismiss(BUSY_TOAST),
  networkLost: () =>
    toast.warning(t('devices.ipc.toastMeetingBrowserOffline'), { id: NETWORK_TOAST, ...UNTIL_DISMISSED }),
  networkBack: () => toast.dismiss(NETWORK_TOAST),
}

const about = (message?: CloudMessage) => ({
  scope: 'IpcMeetingSessionHost',
  recordWs: message?.type,
  bizCode: cloudErrorCode(message),
  raw: message,
})

export const tellMeetingNotice = (notice: Notice, message?: CloudMessage): void =>
  void NOTICES[notice](message)

/** Removes the toasts about the state of a meeting that is over. */
export function dismissMeetingNotices(): void {
  toast.dismiss(BUSY_TOAST)
  toast.dismiss(NETWORK_TOAST)
}

export function tellMeetingRefusal({ code }: CloudRefusal): void {
  const key =
    code === CloudWsAuthErrorCode.SESSION_FORBIDDEN ? 'toastRecordWsSessionForbidden' : 'toastIotWsAuthFailed'
  const text = t(`devices.ipc.${key}`, { message: recordWsErrorText({ code }), code })
  // One toast, however often the user tries.
  toastAndLogMeetingError(text, { scope: 'IpcMeetingSessionHost', recordWs: 'auth' }, { id: key })
}

export const showMeetingCreating = (): void =>
  void toast.loading(t('devices.ipc.toastMeetingCreating'), { id: CREATE_TOAST, ...UNTIL_DISMISSED })

export const hideMeetingCreating = (): void => void toast.dismiss(CREATE_TOAST)

export const showMeetingEnding = (): void =>
  void toast.loading(t('devices.ipc.toastMeetingEnding'), { id: END_TOAST, ...UNTIL_DISMISSED })
export const hideMeetingEnding = (): void => void toast.dismiss(END_TOAST)
