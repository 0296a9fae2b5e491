import { useEffect, useEffectEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useSearchParams } from 'react-router'
import { useAuthStore } from '../../base/cloud/auth-store'
import { useNetworkOnline } from '../../base/cloud/network'
import { ConfirmDialog } from '../../base/dialogs/ConfirmDialog'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'
import { isFormOpen } from '../../base/dialogs/open-form'
import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { MeetingHudController } from '../hud/MeetingHudController'
import { keepAwake } from '../recording/live-recording'
import { MeetingRecorder } from '../recording/MeetingRecorder'
import { MeetingDeviceConnectDialog } from './MeetingDeviceConnectDialog'
import { recordLocalMeetingEnd } from '../connection/meeting-end-log'
import { tellInterruptedRecording } from './interrupted-recording'
import { watchMeetingKit } from './meeting-kit-watch'
import { useMeetingQuestions } from './meeting-questions'
import { recordingLink, tellSession } from './meeting-session'
import { NewMeetingDialog } from './NewMeetingDialog'
import { orderTranscripts } from './order-transcript'
import { startRecording } from './start-meeting'

/** What a meeting needs of the main window, whichever page is open: its dialogs, and an eye on kit and network. */
export function MeetingSession() {
  useStartFromAddress()
  useMeetingPage()
  useKitWatch()
  useNetworkWatch()
  const userId = useAuthStore(state => state.user?.userId)
  useEffect(() => tellInterruptedRecording(userId), [userId])
  const online = useNetworkOnline()
  useEffect(() => {
    if (online) orderTranscripts()
  }, [userId, online])
  // The page may have been reloaded during a recording, which had kept the display on.
  useEffect(() => keepAwake(false), [])
  return (
    <>
      <Recording />
      <MeetingHudController />
      <MeetingQuestion />
      <RecordingStartedNotice />
    </>
  )
}

/** A link may start a recording: "/meetings?newMeeting=record". */
function useStartFromAddress(): void {
  const [query, setQuery] = useSearchParams()
  const wish = query.get('newMeeting')
  useEffect(() => {
    if (wish === null) return
    setQuery(
      current => {
        current.delete('newMeeting')
        return current
      },
      { replace: true },
    )
    if (wish === 'record') void startRecording()
  }, [wish, setQuery])
}

/** Opens the meetings page once when a meeting begins. The user may turn to other pages afterwards. */
function useMeetingPage(): void {
  const sessionId = useLiveMeetingStore(selectLiveSessionId)
  const navigate = useNavigate()
  const showMeeting = useEffectEvent(() => {
    if (!isFormOpen()) void navigate('/meetings')
  })
  useEffect(() => {
    if (sessionId) showMeeting()
  }, [sessionId])
}

function useKitWatch(): void {
  const deviceSn = useLiveMeetingStore(state => state.liveMeeting?.deviceSn ?? '')
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const endMeeting = useEffectEvent((trigger: string) => {
    const { hudWindowVisible, hudCompactMode } = useLiveMeetingStore.getState()
    recordLocalMeetingEnd({ trigger, meetingDeviceSn: deviceSn, pathname, hudWindowVisible, hudCompactMode })
    // Behind the floating window the page stays as the user left it.
    if (!(hudWindowVisible && hudCompactMode) && !isFormOpen()) void navigate('/meetings')
    tellSession({ is: 'kitLost' })
  })
  useEffect(
    () => (deviceSn ? watchMeetingKit(deviceSn, trigger => endMeeting(trigger)) : undefined),
    [deviceSn],
  )
}

function useNetworkWatch(): void {
  const online = useNetworkOnline()
  const hasMeeting = useLiveMeetingStore(state => state.liveMeeting !== null)
  useEffect(() => {
    if (hasMeeting) tellSession({ is: online ? 'online' : 'offline' })
  }, [online, hasMeeting])
  useEffect(() => window.bridge.ipc.on('network-changed', () => tellSession({ is: 'networkChanged' })), [])
}

function Recording() {
  const meeting = useLiveMeetingStore(state => state.liveMeeting)
  return (
    meeting?.sessionId && <MeetingRecorder key={meeting.sessionId} meeting={meeting} link={recordingLink} />
  )
}

function MeetingQuestion() {
  const { t } = useTranslation()
  const navigate = useNavigate()
  const { open, answer, orderMeeting } = useMeetingQuestions()
  const close = () => answer()
  const cancelCreation = () => {
    close()
    tellSession({ is: 'endAsked' })
  }
  switch (open) {
    case 'connectDevice':
      return <MeetingDeviceConnectDialog onClose={close} onDeviceReady={answer} />
    case 'microphoneConsent':
      return (
        <ConfirmDialog
          open
          kind="plain"
          title={t('devices.ipc.micPermissionConsentTitle')}
          message={t('devices.ipc.micPermissionConsentMessage', { appName: t('settings:about.appName') })}
          confirmLabel={t('devices.ipc.micPermissionConsentAgree')}
          cancelLabel={t('devices.ipc.micPermissionConsentDisagree')}
          onConfirm={() => answer(true)}
          onCancel={close}
        />
      )
    case 'storageFull':
      return (
        <ConfirmDialog
          open
          appearance="panel"
          title={t('devices.ipc.meetingStartStorageFullTitle')}
          message={t('devices.ipc.meetingStartStorageFullMessage')}
          confirmLabel={t('devices.ipc.meetingStartGoManageStorage')}
          cancelLabel={t('actions.cancel')}
          onConfirm={() => {
            close()
            void navigate('/meetings')
          }}
          onCancel={close}
        />
      )
    case 'newMeeting':
      return orderMeeting && <NewMeetingDialog onStart={orderMeeting} onClose={cancelCreation} />
    default:
      return null
  }
}

/** Reminds the user to tell the others in the room that they are recorded. */
function RecordingStartedNotice() {
  const { t } = useTranslation()
  const open = useLiveMeetingStore(state => state.recordingStartedNoticeRequired)
  const setRequired = useLiveMeetingStore(state => state.setRecordingStartedNoticeRequired)
  const acknowledge = () => setRequired(false)
  return (
    <ModalDialog
      open={open}
      title={t('devices.ipc.recordingStartedNoticeMessage')}
      onEscape={acknowledge}
      footer={
        <DialogFooter>
          <DialogButton onClick={acknowledge}>{t('devices.ipc.meetingBusyConfirm')}</DialogButton>
        </DialogFooter>
      }
    />
  )
}
