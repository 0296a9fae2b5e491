import { isTranscriptStatusInFlight, type MeetingListItem } from '../meeting-records'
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
  if (idle && state.translationRequested && hasLines(meeting) && languageOf(view, 'translation'))
    return 'translate'

  if (state.tab === 'transcript')
    return idle && !state.resumed.transcript && isTranscriptAwaited(meeting)
      ? 'followTranscription'
      : undefined
  if (state.tab === 'translation') {
    const underWay = isTranscriptStatusInFlight(meeting.translationStatus)
    return idle && !state.resumed.translation && underWay ? 'followTranslation' : undefined
  }
  return isIntelTab(state.tab) ? dueIntel(view, meeting, state.tab) : undefined
}

const hasLines = ({ transcriptStatus, transcript }: MeetingListItem): boolean =>
  transcriptStatus === 'COMPLETED' && transcript.length > 0

/** The cloud transcribes a fresh recording without being asked. */
const isTranscriptAwaited = ({ transcriptStatus, sessionStatus }: MeetingListItem): boolean =>
  isTranscriptStatusInFlight(transcriptStatus) ||
  (transcriptStatus === 'NOT_STARTED' && sessionStatus === 'processing')

function dueIntel(view: DetailView, meeting: MeetingListItem, tab: IntelTab): Work | undefined {
  const { starting, askedFor, answeredFor } = view.state.intel[tab]
  const language = languageOf(view, tab)
  if (!language || starting || !hasLines(meeting)) return undefined
  return language === askedFor || language === answeredFor ? undefined : { load: tab, language }
}
