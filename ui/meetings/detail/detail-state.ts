import { normalizeAsrLanguageCode } from '../languages'
import { isTranscriptStatusInFlight, type MeetingListItem } from '../meeting-records'
import type { IntelTab } from '../meeting-service'
import type { PickedLanguages } from '../picked-languages'

export type MeetingTab = 'transcript' | 'translation' | IntelTab

/** The summary or the mind map of the shown meeting. */
export interface IntelState {
  text: string
  /** "UNKNOWN" until the cloud has answered. */
  status: 'UNKNOWN' | 'NOT_STARTED' | 'GENERATING' | 'COMPLETED' | 'FAILED'
  /** The reason for a failure; `describeIntelError` makes it readable. */
  errorText: string
  loading: boolean
  /** The order for the text is on its way to the cloud. */
  starting: boolean
  /** The language last asked for since the tab was opened. */
  askedFor: string
  /** The language of `text`. */
  answeredFor: string
}

/** What the page knows of the shown meeting beside its record. Each meeting begins with a fresh state. */
export interface DetailState {
  shownKey: string
  tab: MeetingTab
  /** What the user has picked in each tab; "" leaves it to the meeting's record. */
  picked: Record<MeetingTab, string>
  /** The user has picked a language, and the job hasn't started yet. */
  transcriptionRequested: boolean
  translationRequested: boolean
  transcribing: boolean
  translating: boolean
  /** A job found running in the cloud has been followed since its tab was opened: that happens once. */
  resumed: { transcript: boolean; translation: boolean }
  intel: Record<IntelTab, IntelState>
  /** The user is asked whether the tab's result is to change its language. */
  languageSwitch: { tab: MeetingTab; code: string } | null
}

const untouchedIntel: IntelState = {
  text: '',
  status: 'UNKNOWN',
  errorText: '',
  loading: false,
  starting: false,
  askedFor: '',
  answeredFor: '',
}

export const freshDetail = (
  shownKey: string,
  { summary = '', mindmap = '' }: PickedLanguages = {},
): DetailState => ({
  shownKey,
  tab: 'transcript',
  picked: { transcript: '', translation: '', summary, mindmap },
  transcriptionRequested: false,
  translationRequested: false,
  transcribing: false,
  translating: false,
  resumed: { transcript: false, translation: false },
  intel: { summary: untouchedIntel, mindmap: untouchedIntel },
  languageSwitch: null,
})

/** Everything that decides what the page shows and which job is due. */
export interface DetailView {
  meeting: MeetingListItem | null
  /** The shown meeting is the one being recorded. */
  isLive: boolean
  state: DetailState
  /** Picked during the recording for the transcript, and not ordered yet. */
  languageToOrder?: string
}

export const isIntelTab = (tab: MeetingTab): tab is IntelTab => tab === 'summary' || tab === 'mindmap'

/** The language of a tab's result: the picked one, else the one in the meeting's record, else "". */
export function languageOf({ meeting, state, languageToOrder }: DetailView, tab: MeetingTab): string {
  if (state.picked[tab] || !meeting) return state.picked[tab]
  if (isIntelTab(tab)) return normalizeAsrLanguageCode(meeting.language)
  if (tab === 'transcript') {
    const { transcriptStatus, sessionStatus, language } = meeting
    if (languageToOrder && transcriptStatus !== 'COMPLETED') return languageToOrder
    return transcriptStatus !== 'NOT_STARTED' || sessionStatus === 'processing' ? language : ''
  }
  // The language of a translation that has failed can be picked anew. If it can't, "Retry" needs the one it had.
  const isOpen = isUntranslated(meeting) && !isLanguageFixed(meeting, tab)
  return isOpen ? (meeting.liveTarget ?? '') : meeting.toLan
}

export const isUntranslated = ({ translationStatus, translation }: MeetingListItem): boolean =>
  translationStatus === 'NOT_STARTED' || (translationStatus === 'FAILED' && !translation.length)

/** The text that asks for the language without which the tab's job can't begin. */
export function missingLanguage(view: DetailView, tab: MeetingTab): string | undefined {
  if (isIntelTab(tab))
    return languageOf(view, tab) ? undefined : 'devices.ipc.toastSelectIntelLangBeforeGenerate'
  if (!languageOf(view, 'transcript')) return 'devices.ipc.toastSelectAudioLangBeforeTranscribe'
  return languageOf(view, tab) ? undefined : 'devices.ipc.toastSelectTranslationLangBeforeStart'
}

const COUNT_OF_TAB = {
  transcript: 'manualAsrTriggerCount',
  translation: 'manualTransTriggerCount',
  summary: 'manualSummaryTriggerCount',
  mindmap: 'manualMindMapTriggerCount',
} as const satisfies Record<MeetingTab, keyof MeetingListItem>

/** Whether the result was made anew: the cloud changes its language only once. */
const isLanguageFixed = (meeting: MeetingListItem, tab: MeetingTab): boolean =>
  (meeting[COUNT_OF_TAB[tab]] ?? 0) >= 1

export interface LanguagePicker {
  value: string
  /** False once the language is fixed. */
  shown: boolean
  disabled: boolean
}

export function languagePicker(view: DetailView, tab: MeetingTab): LanguagePicker {
  const { meeting, state, isLive } = view
  const isTranscribing = state.transcribing || isTranscriptStatusInFlight(meeting?.transcriptStatus ?? '')
  const isTranslated = meeting !== null && !isUntranslated(meeting)
  // A change of language isn't kept until the other job ends: another meeting may be opened before.
  const busy: Record<MeetingTab, boolean> = {
    transcript: isTranscribing || state.translating,
    translation:
      state.translating ||
      isTranscriptStatusInFlight(meeting?.translationStatus ?? '') ||
      (isTranscribing && isTranslated),
    summary: isIntelBusy(state.intel.summary),
    mindmap: isIntelBusy(state.intel.mindmap),
  }
  return {
    value: languageOf(view, tab),
    shown: !(meeting && isLanguageFixed(meeting, tab)) && !(isLive && isIntelTab(tab)),
    disabled: !isLive && busy[tab],
  }
}

const isIntelBusy = ({ starting, loading, status }: IntelState): boolean =>
  starting || loading || status === 'GENERATING'
