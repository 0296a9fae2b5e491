import { errorText } from '#contract/error-text'
import { toast } from '../../base/chrome/toast'
import { getTranslator, i18n } from '../../base/i18n/i18n'
import { CloudWsAuthErrorCode } from '../connection/cloud-connection'
import { logMeetingError, meetingWsErrorText, recordWsErrorText } from '../connection/cloud-error-texts'
import { BUSY, cloudErrorCode, cloudErrorMessage } from '../connection/cloud-messages'
import { BESIDE_TABS, tellUntilClosed } from '../lasting-notice'
import type { LiveMeeting } from '../live-meeting-store'
import { isMicNotReadableError } from '../recording/media-errors'
import { askMeetingQuestion } from './meeting-questions'
import type { Notice } from './session-rules'

const t = getTranslator()

/** What the user is told as long as it lasts. */
const STATES = {
  creating: { id: 'meetingCreateLoading', show: toast.loading, text: 'toastMeetingCreating' },
  ending: { id: 'meetingEndLoading', show: toast.loading, text: 'toastMeetingEnding' },
  busy: { id: 'record-ws-busy-recovering', show: toast.warning, text: `recordWsBizError.${BUSY}` },
  cutOff: { id: 'network-status-warning', show: toast.warning, text: 'toastMeetingBrowserOffline' },
} as const
export type MeetingState = keyof typeof STATES
export const MEETING_STATES = Object.keys(STATES) as MeetingState[]

/** What is told at the moment. A change of the pages' language tells it anew. */
const told = new Set<MeetingState>()
i18n.on('languageChanged', () => told.forEach(state => tellMeetingState(state, true)))

export function tellMeetingState(state: MeetingState, isOn: boolean): void {
  const { id, show, text } = STATES[state]
  if (!isOn) {
    told.delete(state)
    return void toast.dismiss(id)
  }
  told.add(state)
  // What is under way is over in seconds, but a warning may stay.
  const position = show === toast.warning ? BESIDE_TABS : undefined
  show(t(`devices.ipc.${text}`), { id, position, duration: Infinity })
}

/** Options of a toast that takes the place of a state's toast. It goes by itself, unlike the former one. */
const insteadOf = (state: MeetingState) => ({ id: STATES[state].id, duration: undefined })

const endedBecause = (reason: string) => t('devices.ipc.meetingEndReasonToast', { reason })

/**
 * What ends a meeting, or its start, though the user hasn't asked for it, and what keeps it from going on. `hasBegun`:
 * there is a meeting that has ended, not only a start.
 */
const TROUBLES: Record<
  Exclude<Notice, 'started' | 'ended'>,
  (cause: unknown, hasBegun: boolean) => string
> = {
  createFailed: () => t('devices.ipc.toastMeetingError'),
  createTimedOut: () => t('devices.ipc.toastMeetingCreateTimeout'),
  endedByCloud: cause =>
    endedBecause(cloudErrorMessage(cause) || t('devices.ipc.meetingEndReasonUnknownDetail')),
  endedByOutage: () => t('devices.ipc.toastMeetingEndedPleaseRestart'),
  sessionGone: () => t('devices.ipc.toastMeetingEndedPleaseRestart'),
  deviceOffline: () => t('devices.ipc.toastMeetingEndedDeviceOffline'),
  recordingFailed: cause =>
    isMicNotReadableError(cause)
      ? t('devices.ipc.micNotReadableInUse')
      : t('devices.ipc.toastRecordingStartFailed', { message: errorText(cause) }),
  // The text of a busy recording service promises that the recording will go on.
  cloudError(cause, hasBegun) {
    const reason = cloudErrorCode(cause) === BUSY ? meetingWsErrorText(cause) : recordWsErrorText(cause)
    return hasBegun ? endedBecause(reason) : reason
  },
  linesError: cause => endedBecause(meetingWsErrorText(cause)),
  storageFull: () => endedBecause(t('devices.ipc.httpBizError.7001')),
  refused(cause) {
    const code = cloudErrorCode(cause)
    const isForbidden = code === CloudWsAuthErrorCode.SESSION_FORBIDDEN
    const key = isForbidden ? 'toastRecordWsSessionForbidden' : 'toastIotWsAuthFailed'
    return t(`devices.ipc.${key}`, { message: recordWsErrorText({ code }), code })
  },
}

export function tellMeetingNotice(notice: Notice, meeting: LiveMeeting | null, cause?: unknown): void {
  if (notice === 'started') toast.success(t('devices.ipc.toastMeetingStarted'), insteadOf('creating'))
  else if (notice === 'ended') toast.success(t('devices.ipc.toastMeetingEnded'), insteadOf('ending'))
  else {
    const hasBegun = Boolean(meeting?.sessionId)
    if (notice === 'storageFull') {
      void askMeetingQuestion('storageFull')
      if (!hasBegun) return
    }
    const text = () => TROUBLES[notice](cause, hasBegun)
    if (cause) {
      const details = { scope: 'IpcMeetingSessionHost', notice, bizCode: cloudErrorCode(cause), raw: cause }
      logMeetingError(text(), details)
    }
    if (meeting?.sessionId) tellUntilClosed(meeting, notice, text)
    // Whoever has just started a meeting is still looking.
    else toast.error(text(), notice === 'refused' ? {} : { id: STATES.creating.id })
  }
}
