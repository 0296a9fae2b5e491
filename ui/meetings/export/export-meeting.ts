import { toast } from '../../base/chrome/toast'
import { isCanceledOrHandledError, toHttpApiError } from '../../base/cloud/http-api-error'
import { sessionSignal } from '../../base/cloud/session-token'
import { knownWords, withoutKind } from '../../base/host/error-words'
import { getTranslator } from '../../base/i18n/i18n'
import { describeMeetingError } from '../meeting-error-texts'
import type { MeetingListItem } from '../meeting-records'
import { meetingService } from '../meeting-service'
import { isBlobDownloadCancelledError, isEmptyBlobDownloadError, triggerBlobDownload } from './blob-download'
import type { ExportChoice } from './MeetingDownloadExportDialog'

/** A meeting's title as the first part of a file's name. */
const sanitizeExportFileName = (title: string): string =>
  title.replace(/[\\/:*?"<>|]/g, '_').trim() || 'meeting'

/**
 * Saves what was chosen where the user says, and tells when that fails. After a sign-out nobody is asked or told: the
 * next user would read the meeting's title.
 */
export async function exportMeeting(
  { id, title }: Pick<MeetingListItem, 'id' | 'title'>,
  recordingId: string,
  choice: ExportChoice,
): Promise<void> {
  const fileName = `${sanitizeExportFileName(title)}.${choice}`
  const session = sessionSignal()
  try {
    if (choice === 'wav') await meetingService.saveMeetingAudio(recordingId, fileName)
    else {
      const document = await meetingService.downloadMeetingSummaryAndMindMap(id, choice, session)
      await triggerBlobDownload(fileName, document)
    }
  } catch (error) {
    if (session.aborted || isBlobDownloadCancelledError(error) || isCanceledOrHandledError(error)) return
    const t = getTranslator()
    if (isEmptyBlobDownloadError(error)) {
      console.warn('[meeting-download] 会议页提示下载文件为空', { recordingId, sessionId: id })
      toast.warning(t('devices.ipc.meetingDownloadEmptyFile'))
      return
    }
    const failed =
      choice === 'wav' ? 'toastMeetingDownloadRecordingFailed' : 'toastMeetingDownloadBundleFailed'
    const message = wordsOf(describeMeetingError(toHttpApiError(error), t))
    toast.error(t(`devices.ipc.${failed}`, { message }))
  }
}

/** The readable part of a message such as "Error: ENOSPC: no space left on device, write". */
const wordsOf = (message: string): string =>
  knownWords(message) ?? withoutKind(message).replace(/^E[A-Z0-9]+: (.+?), \w+(?: '.*)?$/s, '$1')
