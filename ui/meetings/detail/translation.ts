import { toast } from '../../base/chrome/toast'
import { askUntilAnswered } from '../../base/cloud/ask-again'
import { pause } from '../../base/pause'
import { selectActiveMeeting, useMeetingDataStore } from '../meeting-data-store'
import { toastFailure } from '../meeting-error-texts'
import { hasTranscript, isTranscriptStatusInFlight } from '../meeting-records'
import { meetingService } from '../meeting-service'
import { readProcessStatus } from '../session-records'
import { MEETING_STATUS_WAIT_LIMIT_MS, order, refreshMeeting, t, type DetailPage } from './detail-page'
import { languageOf, missingLanguage } from './detail-state'

const TRANSLATION_POLL_INTERVAL_MS = 1500

/** Translates the shown meeting's transcript, or follows a translation that runs already. */
export async function runTranslation(page: DetailPage): Promise<void> {
  const view = page.view()
  const { meeting, state } = view
  if (!meeting || !hasTranscript(meeting) || state.translating) return
  const { id } = meeting
  const isRunning = isTranscriptStatusInFlight(meeting.translationStatus)
  const resumed = { ...state.resumed, translation: isRunning }
  // A translation that runs already needs no language from the user.
  const missing = isRunning ? undefined : missingLanguage(view, 'translation')
  if (missing) {
    page.change({ translationRequested: false, resumed })
    toast.warning(t(missing))
    return
  }

  const wanted = page.shown()
  page.change({ translating: true, resumed })
  try {
    if (!isRunning) {
      const languages = { fromLan: languageOf(view, 'transcript'), toLan: languageOf(view, 'translation') }
      // The language of the live translation counts as picked now: the record tells it only after the translation.
      page.change({ picked: { ...state.picked, translation: languages.toLan } })
      const isTaken = await order(page, 'translation', wanted, {
        submit: () => meetingService.getTranslationContent({ sessionId: id, ...languages }),
        askStatus: options => meetingService.getTranslationStatus(id, options),
      })
      if (isTaken) useMeetingDataStore.getState().markTranslationOrdered(id, languages.toLan)
    }
    await pollTranslation(id, wanted)
    await refreshMeeting(id, wanted)
  } catch (error) {
    if (!wanted.aborted) fail(id, error)
  }
  if (!wanted.aborted) page.change({ translating: false, translationRequested: false })
}

async function pollTranslation(id: string, wanted: AbortSignal): Promise<void> {
  const begun = performance.now()
  while (true) {
    const ask = () => meetingService.getTranslationStatus(id, { signal: wanted })
    const status = readProcessStatus((await askUntilAnswered(ask, wanted)).status)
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
  const store = useMeetingDataStore.getState()
  if (isTranscriptStatusInFlight(selectActiveMeeting(store)?.translationStatus ?? ''))
    store.markMeetingTranslationFailedLocally(id)
  toastFailure('toastStartTranslationFailed', error)
}
