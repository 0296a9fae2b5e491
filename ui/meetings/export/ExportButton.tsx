import { Download } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { useBusy } from '../../base/components/use-busy'
import type { RecordingPlaybackEntry } from '../meeting-cache'
import type { MeetingListItem } from '../meeting-records'
import { usePageShown } from '../use-page-shown'
import { exportMeeting } from './export-meeting'
import { MeetingDownloadExportDialog, type ExportChoice } from './MeetingDownloadExportDialog'

/** The download button of a recorded meeting. It is disabled while an export is being saved. */
export function ExportButton({
  meeting,
  recording,
}: {
  meeting: MeetingListItem
  recording: RecordingPlaybackEntry | null
}) {
  const { t } = useTranslation()
  /** Null while the dialog is closed. */
  const [choice, setChoice] = useState<ExportChoice | null>(null)
  const isPageShown = usePageShown()
  if (choice && !isPageShown) setChoice(null)
  const [busy, run] = useBusy()
  const hasContent = meeting.transcriptStatus === 'COMPLETED'
  const available = { wav: recording !== null, docx: hasContent, pdf: hasContent }

  const confirm = (chosen: ExportChoice) => {
    setChoice(null)
    void run(() => exportMeeting(meeting, recording?.recordingId ?? '', chosen))
  }
  return (
    <>
      <IconButton
        id="meeting-detail-download"
        icon={Download}
        label={t('devices.ipc.meetingDownloadPackage')}
        busy={busy}
        disabled={!meeting.id}
        onClick={() => setChoice(hasContent && !recording ? 'docx' : 'wav')}
      />
      {choice && (
        <MeetingDownloadExportDialog
          choice={choice}
          available={available}
          onChoose={setChoice}
          onCancel={() => setChoice(null)}
          onConfirm={() => confirm(choice)}
        />
      )}
    </>
  )
}
