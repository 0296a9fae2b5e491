import { toast } from '../../base/chrome/toast'
import { askUntilAnswered } from '../../base/cloud/ask-again'
import { pause } from '../../base/pause'
import { useMeetingDataStore } from '../meeting-data-store'
import { toastFailure } from '../meeting-error-texts'
import { isTranscriptStatusInFlight, type MeetingListItem } from '../meeting-records'
import { meetingService } from '../meeting-service'
import { readProcessStatus } from '../session-records'
import { MEETING_STATUS_WAIT_LIMIT_MS, order, refreshMeeting, t, type DetailPage } from './detail-page'
import { languageOf, missingLanguage } from './detail-state'
import { transcribe } from './transcription'

const TRANSLATION_POLL_INTERVAL_MS = 1500

/** What a meeting needs next until its translation is there. */
function nextTranslationStep({
  transcriptStatus,
  transcript,
  translationStatus,
}: MeetingListItem): 'transcribe' | 'awaitTranscript' | 'nothingToTranslate' | 'submit' | 'poll' {
  if (isTranscriptStatusInFlight(transcriptStatus)) return 'awaitTranscript'
  if (transcriptStatus !== 'COMPLETED') return 'transcribe'
  if (transcript.length === 0) return 'nothingToTranslate'
  return isTranscriptStatusInFlight(translationStatus) ? 'poll' : 'submit'
}

/** Translates the shown meeting, and has it transcribed first when it isn't yet. */
export async function runTranslation(page: DetailPage): Promise<void> {
  const view = page.view()
  const { meeting, state } = view
  if (!meeting?.id || state.translating) return
  const { id } = meeting
  const fromLan = languageOf(view, 'transcript')
  const toLan = languageOf(view, 'translation')
  let step = nextTranslationStep(meeting)
  if (step === 'nothingToTranslate') return
  const resumed = { ...state.resumed, translation: isTranscriptStatusInFlight(meeting.translationStatus) }
  // A translation that runs already needs no language from the user.
  const missing = step === 'poll' ? undefined : missingLanguage(view, 'translation')
  if (missing) {
    page.change({ translationRequested: false, resumed })
    toast.warning(t(missing))
    return
  }

  const wanted = page.shown()
  const waits = step === 'transcribe' || step === 'awaitTranscript'
  page.change({ translating: waits ? 'waitsForTranscript' : 'translates', resumed })
  try {
    if (waits) {
      const isThere = await transcribe(page, id, step === 'transcribe' ? fromLan : undefined, wanted)
      step = isThere ? nextTranslationStep(page.view().meeting ?? meeting) : 'nothingToTranslate'
      page.change({ translating: 'translates' })
    }
    if (step === 'submit') {
      await order(page, 'translation', wanted, {
        submit: () => meetingService.getTranslationContent({ sessionId: id, fromLan, toLan }),
        askStatus: () => meetingService.getTranslationStatus(id, wanted),
      })
      useMeetingDataStore.getState().patchMeetingTranslationStatusLocally(id, 'PROCESSING')
    }
    if (step === 'submit' || step === 'poll') {
      await pollTranslation(id, wanted)
      await refreshMeeting(id, wanted)
    }
  } catch (error) {
    if (!wanted.aborted) fail(id, error)
  }
  if (!wanted.aborted)
    page.change({
      translating: false,
      translationRequested: false,
      // The transcription is done only if this job has made it: the user may have asked for another one meanwhile.
      ...(waits && { transcriptionRequested: false }),
    })
}

async function pollTranslation(id: string, wanted: AbortSignal): Promise<void> {
  const begun = performance.now()
  while (true) {
    const reply = await askUntilAnswered(() => meetingService.getTranslationStatus(id, wanted), wanted)
    const status = readProcessStatus(reply.status)
    if (status === 'COMPLETED') return
    if (status === 'FAILED') throw new Error(t('devices.ipc.errorTranslationPollFailed'))
    if (status && isTranscriptStatusInFlight(status))
      useMeetingDataStore.getState().patchMeetingTranslationStatusLocally(id, status)
    if (performance.now() - begun > MEETING_STATUS_WAIT_LIMIT_MS)
      throw new Error(t('devices.ipc.errorTranslationPollTimeout'))
    await pause(TRANSLATION_POLL_INTERVAL_MS, wanted)
  }
}

function fail(id: string, error: unknown): void {
  const { activeMeeting, markMeetingTranslationFailedLocally } = useMeetingDataStore.getState()
  if (activeMeeting && isTranscriptStatusInFlight(activeMeeting.translationStatus))
    markMeetingTranslationFailedLocally(id)
  toastFailure('toastStartTranslationFailed', error)
}
