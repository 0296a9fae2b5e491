import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { apiRequest } from '../../shell/host/api-request'
import { ConfirmDialog } from '../../shell/dialogs/ConfirmDialog'
import { useMeetingExitDialogStore } from '../../shell/dialogs/dialog-stores'
import { endMeeting, requestWindowClose, waitForLiveMeetingEnd } from './window-close'

/** Ends the recording before the window goes. A recording that doesn't end in time holds nobody up. */
async function endMeetingAndClose(): Promise<void> {
  const { closeDialog } = useMeetingExitDialogStore.getState()
  try {
    endMeeting()
    await waitForLiveMeetingEnd()
    closeDialog()
    await apiRequest('window:close')
  } catch (error) {
    console.error('[MeetingExitConfirm]', error)
    closeDialog()
    apiRequest('window:close').catch(() => undefined)
  }
}

export function MeetingExitConfirmDialog() {
  const { t } = useTranslation()
  const { open, closeDialog } = useMeetingExitDialogStore()
  const live = useLiveMeetingStore(state => selectLiveSessionId(state) !== '')
  const ending = useLiveMeetingStore(state => state.meetingEndLoading)

  useEffect(
    () =>
      window.bridge.ipc.on('window:closing', recording => (recording ? requestWindowClose() : endMeeting())),
    [],
  )
  useEffect(() => {
    if (open && !live && !ending) closeDialog()
  }, [open, live, ending, closeDialog])

  return (
    <ConfirmDialog
      open={open}
      title={t('devices.ipc.meetingExitOnCloseTitle')}
      message={t('devices.ipc.meetingExitOnCloseMessage')}
      confirmLabel={ending ? t('devices.ipc.recordingHudEnding') : t('actions.confirm')}
      cancelLabel={t('actions.cancel')}
      variant="destructive"
      overlayClassName="z-(--z-exit-dialog)"
      onConfirm={endMeetingAndClose}
      onCancel={closeDialog}
    />
  )
}
