import { useState, type FormEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { logRendererError } from '../../../shell/api/renderer-log'
import { Input } from '../../../shell/components/Input'
import { DialogButton, DialogFooter, ModalDialog } from '../../../shell/dialogs/ModalDialog'
import { toastFailure } from '../../detail/detail-page'
import { useMeetingDataStore } from '../../meeting-data-store'
import type { MeetingListItem } from '../../meeting-records'

export function RenameMeetingDialog({ meeting, onClose }: { meeting: MeetingListItem; onClose: () => void }) {
  const { t } = useTranslation()
  const [title, setTitle] = useState(meeting.title)
  const [saving, setSaving] = useState(false)

  const save = async (event: FormEvent) => {
    event.preventDefault()
    if (saving || !title.trim()) return
    setSaving(true)
    try {
      await useMeetingDataStore.getState().renameMeeting(meeting.id, title.trim())
      toast.success(t('devices.ipc.toastMeetingRenamed'))
      onClose()
    } catch (error) {
      toastFailure('toastMeetingRenameFailed', error)
      logRendererError('Sidebar.renameMeeting', { sessionId: meeting.id, error })
      setSaving(false)
    }
  }
  return (
    <ModalDialog
      open
      kind="input"
      title={t('sidebar.meetingsRenameDialogTitle')}
      onEscape={saving ? undefined : onClose}
    >
      <form onSubmit={event => void save(event)}>
        <Input
          value={title}
          placeholder={t('sidebar.meetingsRenameDialogPlaceholder')}
          aria-label={t('sidebar.meetingsRenameDialogTitle')}
          onChange={event => setTitle(event.target.value)}
          onFocus={event => event.target.select()}
        />
        <DialogFooter>
          <DialogButton variant="secondary" disabled={saving} onClick={onClose}>
            {t('actions.cancel')}
          </DialogButton>
          <DialogButton type="submit" disabled={saving || !title.trim()}>
            {t(saving ? 'devices.ipc.renameMeetingSaving' : 'actions.confirm')}
          </DialogButton>
        </DialogFooter>
      </form>
    </ModalDialog>
  )
}
