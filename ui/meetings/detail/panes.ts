import {
  isBeingRecorded,
  isMeetingProcessing,
  isSilent,
  isTranscriptStatusInFlight,
} from '../meeting-records'
import type { IntelTab } from '../meeting-service'
import { languageOf, type DetailView } from './detail-state'

export type TranscriptPane =
  /** The meeting's record is on its way, or couldn't be loaded. */
  | 'loading'
  | 'notLoaded'
  | 'failed'
  | 'analyzing'
  /** Another computer is recording the meeting. */
  | 'recording'
  | 'lines'
  /** No transcript yet: picking the audio language starts the transcription. */
  | 'empty'
  | 'noSpeech'

/** The state of a recorded meeting's transcript, as its record tells it. All tabs show it until it is "lines". */
export function transcriptPane({ meeting, state }: DetailView): TranscriptPane {
  if (!meeting) return 'empty'
  const { transcriptStatus, sessionStatus, transcript } = meeting
  if (transcriptStatus === 'FAILED') return 'failed'
  if (transcriptStatus === 'COMPLETED') return transcript.length > 0 ? 'lines' : 'noSpeech'
  if (isSilent(meeting)) return 'noSpeech'
  if (state.transcribing || isMeetingProcessing(sessionStatus, transcriptStatus)) return 'analyzing'
  // Without a state of its job, a transcript can be read, but nothing can be made from it.
  if (state.tab === 'transcript' && transcript.length > 0) return 'lines'
  return isBeingRecorded(meeting) ? 'recording' : 'empty'
}

export type TranslationPane =
  | 'analyzing'
  | 'failed'
  | 'lines'
  | 'selectLanguage'
  /** A button that starts the translation. */
  | 'start'

/** What the translation tab of a meeting with a transcript shows. */
export function translationPane(view: DetailView): TranslationPane {
  const { translationStatus = 'NOT_STARTED', translation = [] } = view.meeting ?? {}
  const underWay = view.state.translating || isTranscriptStatusInFlight(translationStatus)
  if (underWay && translation.length === 0) return 'analyzing'
  if (translationStatus === 'FAILED') return 'failed'
  if (translation.length > 0) return 'lines'
  return languageOf(view, 'translation') ? 'start' : 'selectLanguage'
}

export type IntelPane =
  | 'recording'
  | 'analyzing'
  /** A button that orders the text. */
  | 'generate'
  | 'failed'
  | 'content'
  /** The earlier text, while a new one is being made or after that has failed. */
  | 'oldContent'
  /** Nothing has been loaded yet, for want of a language perhaps. */
  | 'empty'

/** What the summary or mind map tab shows: of a meeting that is being recorded, or of one with a transcript. */
export function intelPane({ isLive, state }: DetailView, tab: IntelTab): IntelPane {
  if (isLive) return 'recording'
  const { text, status, loading } = state.intel[tab]
  if (text && (status === 'GENERATING' || status === 'FAILED')) return 'oldContent'
  if (text || status === 'COMPLETED') return 'content'
  if (loading || status === 'GENERATING') return 'analyzing'
  if (status === 'NOT_STARTED') return 'generate'
  return status === 'FAILED' ? 'failed' : 'empty'
}
