import { toast } from '../../base/chrome/toast'
import { useMeetingDataStore } from '../meeting-data-store'
import { toastFailure } from '../meeting-error-texts'
import { isSilent, isTranscriptStatusInFlight } from '../meeting-records'
import { meetingService } from '../meeting-service'
import { keepPickedLanguage, pickedLanguages } from '../picked-languages'
import { readProcessStatus } from '../session-records'
import { isTooEarly, orderTranscripts } from '../session/order-transcript'
import type { JobStatus } from '../status-streams'
import { awaitStatus, order, refreshMeeting, t, type DetailPage } from './detail-page'
import { languageOf, missingLanguage } from './detail-state'

/** Has the shown meeting transcribed. `skipSubmit` only follows a transcription that runs already. */
export async function runTranscription(page: DetailPage, { skipSubmit = false } = {}): Promise<void> {
  const view = page.view()
  const { meeting, state } = view
  if (!meeting?.id || state.transcribing) return
  const missing = skipSubmit ? undefined : missingLanguage(view, 'transcript')
  if (missing) {
    toast.warning(t(missing))
    return
  }

  const wanted = page.shown()
  page.change({ transcribing: true, resumed: { ...state.resumed, transcript: true } })
  try {
    await transcribe(page, meeting.id, skipSubmit ? undefined : languageOf(view, 'transcript'), wanted)
  } catch (error) {
    if (!wanted.aborted) toastFailure('toastRetryAsrFailed', error)
  }
  if (!wanted.aborted) page.change({ transcribing: false, transcriptionRequested: false })
}

/** Orders a transcript and waits for it; without a language it only waits. */
async function transcribe(
  page: DetailPage,
  id: string,
  language: string | undefined,
  wanted: AbortSignal,
): Promise<void> {
  const store = useMeetingDataStore.getState()
  if (language) {
    // An order that has waited since the recording mustn't undo this one.
    const isNoted = Boolean(pickedLanguages(id).transcript)
    if (isNoted) keepPickedLanguage(id, 'transcript', language)
    try {
      const isTaken = await order(page, 'transcript', wanted, {
        submit: () => meetingService.getAsrContent(id, { lan: language }),
        askStatus: options => meetingService.queryAsrStatus(id, options),
      })
      if (isTaken) store.markTranscriptOrdered(id, language)
    } catch (error) {
      // What is noted is ordered as soon as the recording is stored.
      if (isNoted && isTooEarly(error)) return orderTranscripts()
      throw error
    }
  }
  const result = await waitForAsrResult(id, wanted)
  if (result === 'COMPLETED') await refreshMeeting(id, wanted)
  // The cloud had begun by itself, in another language than the picked one, which it takes only now.
  if (result !== 'PENDING' && pickedLanguages(id).transcript) return orderTranscripts()
  const { meeting } = page.view()
  if (result === 'PENDING' && meeting && !isSilent(meeting))
    toast.info(t('devices.ipc.toastAsrStillProcessing'))
  if (result === 'FAILED') {
    store.markMeetingTranscriptFailedLocally(id)
    toast.error(t('devices.ipc.errorAsrPollFailed'))
  }
}

async function waitForAsrResult(
  sessionId: string,
  wanted: AbortSignal,
): Promise<'COMPLETED' | 'FAILED' | 'PENDING'> {
  const result = await awaitStatus<JobStatus, 'COMPLETED' | 'FAILED'>(
    options => meetingService.subscribeAsrStatusStream({ sessionId, ...options }),
    payload => {
      const status = readProcessStatus(payload.status)
      if (status === 'COMPLETED' || status === 'FAILED') return status
      if (status && isTranscriptStatusInFlight(status))
        useMeetingDataStore.getState().patchMeetingTranscriptStatusLocally(sessionId, status)
      return undefined
    },
    wanted,
  )
  return result ?? 'PENDING'
}
