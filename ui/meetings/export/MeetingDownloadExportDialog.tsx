import { useTranslation } from 'react-i18next'
import { Choices } from '../../base/components/Choices'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'

const OPTIONS = [
  { value: 'wav', label: 'devices.ipc.meetingDownloadExportWav' },
  { value: 'docx', label: 'devices.ipc.meetingDownloadExportDocx' },
  { value: 'pdf', label: 'devices.ipc.meetingDownloadExportPdf' },
] as const
export type ExportChoice = (typeof OPTIONS)[number]['value']

/** "Choose what to export": the recording, or what the cloud has written about the meeting. */
export function MeetingDownloadExportDialog({
  choice,
  available,
  onChoose,
  onCancel,
  onConfirm,
}: {
  choice: ExportChoice
  available: Record<ExportChoice, boolean>
  onChoose: (choice: ExportChoice) => void
  onCancel: () => void
  onConfirm: () => void
}) {
  const { t } = useTranslation()
  const title = t('devices.ipc.meetingDownloadExportTitle')
  return (
    <ModalDialog
      open
      id="meeting-download-export-dialog"
      title={<span id="meeting-download-export-title">{title}</span>}
      onEscape={onCancel}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={onCancel}>
            {t('actions.cancel')}
          </DialogButton>
          <DialogButton disabled={!available[choice]} onClick={onConfirm}>
            {t('actions.confirm')}
          </DialogButton>
        </DialogFooter>
      }
    >
      <Choices
        label={title}
        className="grid-cols-1"
        value={choice}
        onChange={onChoose}
        options={OPTIONS.map(({ value, label }) => ({ value, label: t(label), disabled: !available[value] }))}
      />
    </ModalDialog>
  )
}
