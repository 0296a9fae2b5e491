import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { sessionSignal } from '../../../base/cloud/session-token'
import { logRendererError } from '../../../base/host/renderer-log'
import { useBusy } from '../../../base/components/use-busy'
import { NameDialog } from '../../../base/dialogs/NameDialog'
import { useMeetingDataStore } from '../../meeting-data-store'
import { toastFailure } from '../../meeting-error-texts'
import type { MeetingListItem } from '../../meeting-records'

export function RenameMeetingDialog({ meeting, onClose }: { meeting: MeetingListItem; onClose: () => void }) {
  const { t } = useTranslation()
  const [saving, run] = useBusy()

  const save = async (title: string) => {
    const session = sessionSignal()
    try {
      await useMeetingDataStore.getState().renameMeeting(meeting.id, title)
      if (session.aborted) return
      toast.success(t('devices.ipc.toastMeetingRenamed'))
      onClose()
    } catch (error) {
      toastFailure('toastMeetingRenameFailed', error)
      logRendererError('Sidebar.renameMeeting', { sessionId: meeting.id, error })
    }
  }
  return (
    <NameDialog
      title={t('sidebar.meetingsRenameDialogTitle')}
      placeholder={t('sidebar.meetingsRenameDialogPlaceholder')}
      name={meeting.title}
      saving={saving}
      saveText={t('actions.confirm')}
      savingText={t('devices.ipc.renameMeetingSaving')}
      onSave={title => void run(() => save(title))}
      onClose={onClose}
    />
  )
}
