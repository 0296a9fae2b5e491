import { hasTranscript, isTranscriptStatusInFlight, type MeetingListItem } from '../meeting-records'
import type { IntelTab } from '../meeting-service'
import { isIntelTab, languageOf, type DetailView } from './detail-state'

export type Work =
  | 'transcribe'
  | 'followTranscription'
  | 'translate'
  | 'followTranslation'
  | { load: IntelTab; language: string }

/** The shown meeting's next job: one that the user's choices ask for, or one to follow that the cloud runs. */
export function dueWork(view: DetailView): Work | undefined {
  const { meeting, isLive, state } = view
  if (!meeting?.id || isLive) return undefined
  const idle = !state.transcribing && !state.translating

  if (idle && state.transcriptionRequested && !isTranscriptStatusInFlight(meeting.transcriptStatus))
    return 'transcribe'
  if (idle && state.translationRequested && hasTranscript(meeting) && languageOf(view, 'translation'))
    return 'translate'

  if (idle && !state.resumed.transcript && isTranscriptAwaited(meeting)) return 'followTranscription'
  if (!hasTranscript(meeting)) return undefined
  if (state.tab === 'translation') {
    const underWay = isTranscriptStatusInFlight(meeting.translationStatus)
    return idle && !state.resumed.translation && underWay ? 'followTranslation' : undefined
  }
  return isIntelTab(state.tab) ? dueIntel(view, state.tab) : undefined
}

/** The cloud transcribes a fresh recording without being asked. */
const isTranscriptAwaited = ({ transcriptStatus, sessionStatus }: MeetingListItem): boolean =>
  isTranscriptStatusInFlight(transcriptStatus) ||
  (transcriptStatus === 'NOT_STARTED' && sessionStatus === 'processing')

function dueIntel(view: DetailView, tab: IntelTab): Work | undefined {
  const { starting, askedFor, answeredFor } = view.state.intel[tab]
  const language = languageOf(view, tab)
  if (!language || starting) return undefined
  return language === askedFor || language === answeredFor ? undefined : { load: tab, language }
}
