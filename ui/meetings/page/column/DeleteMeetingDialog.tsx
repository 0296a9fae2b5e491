import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { sessionSignal } from '../../../base/cloud/session-token'
import { logRendererError } from '../../../base/host/renderer-log'
import { ConfirmDialog } from '../../../base/dialogs/ConfirmDialog'
import { selectLiveSessionId, useLiveMeetingStore } from '../../live-meeting-store'
import { useMeetingDataStore } from '../../meeting-data-store'
import { toastFailure } from '../../meeting-error-texts'
import type { MeetingListItem } from '../../meeting-records'

export function DeleteMeetingDialog({
  meeting: { id, title },
  onClose,
}: {
  meeting: MeetingListItem
  onClose: () => void
}) {
  const { t } = useTranslation()
  const remove = async () => {
    // The meeting may have become the one in progress while the question was open.
    if (selectLiveSessionId(useLiveMeetingStore.getState()) !== id) {
      const { deleteMeeting, reloadMeetings } = useMeetingDataStore.getState()
      const session = sessionSignal()
      await deleteMeeting(id)
      if (session.aborted) return
      toast.success(t('devices.ipc.toastMeetingDeleted'))
      void reloadMeetings({ force: true })
    }
    onClose()
  }
  return (
    <ConfirmDialog
      open
      tone="danger"
      variant="destructive"
      title={t('devices.ipc.deleteMeetingTitle')}
      message={
        <>
          <b className="font-medium text-text">{title}</b>
          {'\n'}
          {t('devices.ipc.deleteMeetingConfirm')}
        </>
      }
      confirmLabel={t('actions.delete')}
      cancelLabel={t('actions.cancel')}
      onConfirm={remove}
      onCancel={onClose}
      onError={error => {
        toastFailure('toastMeetingDeleteFailed', error)
        logRendererError('Sidebar.deleteMeeting', { sessionId: id, error })
      }}
    />
  )
}
