import { isMeetingProcessing, isTranscriptStatusInFlight } from '../meeting-records'
import type { IntelTab } from '../meeting-service'
import { languageOf, type DetailView } from './detail-state'

export type TranscriptPane =
  | 'failed'
  | 'analyzing'
  | 'lines'
  /** No transcript yet: picking the audio language starts the transcription. */
  | 'empty'
  | 'notFound'

/** What the transcript tab of a recorded meeting shows. The first rule that fits decides. */
export function transcriptPane({ meeting, state }: DetailView): TranscriptPane {
  if (!meeting) return 'empty'
  const { transcriptStatus, sessionStatus, transcript } = meeting
  if (transcriptStatus === 'FAILED') return 'failed'
  const underWay = state.transcribing || isMeetingProcessing(sessionStatus, transcriptStatus)
  if (underWay && transcriptStatus !== 'COMPLETED') return 'analyzing'
  if (transcript.length > 0) return 'lines'
  return transcriptStatus === 'COMPLETED' ? 'notFound' : 'empty'
}

export type TranslationPane =
  | 'noSpeech'
  | 'analyzing'
  | 'failed'
  | 'lines'
  | 'selectLanguage'
  /** A button that starts the translation, and first the transcription if there is no transcript. */
  | 'start'

export function translationPane(view: DetailView): TranslationPane {
  const { meeting, state } = view
  if (!meeting) return 'start'
  const { transcriptStatus, sessionStatus, transcript, translationStatus, translation } = meeting
  if (transcriptStatus === 'COMPLETED') {
    if (transcript.length === 0) return 'noSpeech'
    const underWay = state.translating || isTranscriptStatusInFlight(translationStatus)
    if (underWay && translation.length === 0) return 'analyzing'
    if (translationStatus === 'FAILED') return 'failed'
  } else if (state.transcribing || isMeetingProcessing(sessionStatus, transcriptStatus)) {
    return 'analyzing'
  }
  if (translation.length > 0) return 'lines'
  if (transcript.length > 0 && !languageOf(view, 'translation')) return 'selectLanguage'
  return translationStatus === 'FAILED' ? 'failed' : 'start'
}

export type IntelPane =
  | 'recording'
  | 'analyzing'
  | 'noTranscript'
  | 'emptyTranscript'
  /** A button that orders the text. */
  | 'generate'
  | 'failed'
  | 'content'
  /** The earlier text, while a new one is being made or after that has failed. */
  | 'oldContent'
  | 'empty'

export function intelPane({ meeting, isLive, state }: DetailView, tab: IntelTab): IntelPane {
  if (isLive) return 'recording'
  if (!meeting) return 'noTranscript'
  if (isMeetingProcessing(meeting.sessionStatus, meeting.transcriptStatus)) return 'analyzing'
  if (meeting.transcriptStatus !== 'COMPLETED') return 'noTranscript'
  if (meeting.transcript.length === 0) return 'emptyTranscript'
  const { text, status, loading } = state.intel[tab]
  if (text && (status === 'GENERATING' || status === 'FAILED')) return 'oldContent'
  if (text || status === 'COMPLETED') return 'content'
  if (loading || status === 'GENERATING') return 'analyzing'
  if (status === 'NOT_STARTED') return 'generate'
  return status === 'FAILED' ? 'failed' : 'empty'
}
