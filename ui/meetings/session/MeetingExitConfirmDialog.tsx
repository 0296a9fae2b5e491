import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useLiveMeetingStore } from '../live-meeting-store'
import { ConfirmDialog } from '../../base/dialogs/ConfirmDialog'
import {
  cancelExit,
  endMeeting,
  endMeetingAndExit,
  requestWindowClose,
  useMeetingExitDialogStore,
} from './window-close'

export function MeetingExitConfirmDialog() {
  const { t } = useTranslation()
  const open = useMeetingExitDialogStore(state => state.open)
  const ending = useLiveMeetingStore(state => state.meetingEndLoading)

  useEffect(
    () => window.bridge.ipc.on('window:closing', ask => (ask ? requestWindowClose() : endMeeting())),
    [],
  )

  return (
    <ConfirmDialog
      open={open}
      title={t('devices.ipc.meetingExitOnCloseTitle')}
      message={t('devices.ipc.meetingExitOnCloseMessage')}
      confirmLabel={ending ? t('devices.ipc.recordingHudEnding') : t('actions.confirm')}
      busyLabel={t('devices.ipc.recordingHudEnding')}
      cancelLabel={t('actions.cancel')}
      variant="destructive"
      overlayClassName="z-(--z-exit-dialog)"
      onConfirm={endMeetingAndExit}
      onCancel={cancelExit}
    />
  )
}
