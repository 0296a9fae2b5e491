import { normalizeAsrLanguageCode } from '../languages'
import { isTranscriptStatusInFlight, type MeetingListItem } from '../meeting-records'
import type { IntelTab } from '../meeting-service'

export type MeetingTab = 'transcript' | 'translation' | IntelTab

/** The summary or the mind map of the shown meeting. */
export interface IntelState {
  text: string
  /** Nothing is known before the first answer. */
  status: 'UNKNOWN' | 'NOT_STARTED' | 'GENERATING' | 'COMPLETED' | 'FAILED'
  /** For `describeIntelError`. */
  errorText: string
  loading: boolean
  /** The cloud is being asked to make it. */
  starting: boolean
  /** The language last asked for since the tab was opened. */
  askedFor: string
  /** The language of the text that is there. */
  answeredFor: string
}

/** What the page knows of the shown meeting beside its record. Another meeting begins with a fresh one. */
export interface DetailState {
  shownKey: string
  tab: MeetingTab
  /** What the user has picked in each tab; "" leaves it to the meeting's record. */
  picked: Record<MeetingTab, string>
  /** Picked, but not carried out yet. */
  transcriptionRequested: boolean
  translationRequested: boolean
  transcribing: boolean
  /** A translation may have to wait for the transcript first. */
  translating: false | 'waitsForTranscript' | 'translates'
  /** Work that was found under way is followed once each time its tab is opened. */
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
  pickedBefore: Partial<Record<IntelTab, string>> = {},
): DetailState => ({
  shownKey,
  tab: 'transcript',
  picked: { transcript: '', translation: '', summary: '', mindmap: '', ...pickedBefore },
  transcriptionRequested: false,
  translationRequested: false,
  transcribing: false,
  translating: false,
  resumed: { transcript: false, translation: false },
  intel: { summary: untouchedIntel, mindmap: untouchedIntel },
  languageSwitch: null,
})

/** Everything the rules look at. */
export interface DetailView {
  meeting: MeetingListItem | null
  /** The shown meeting is the one being recorded. */
  isLive: boolean
  state: DetailState
}

export const isIntelTab = (tab: MeetingTab): tab is IntelTab => tab === 'summary' || tab === 'mindmap'

/** The language of a tab's result: picked, else as the record has it, else "". */
export function languageOf({ meeting, state }: DetailView, tab: MeetingTab): string {
  if (state.picked[tab] || !meeting) return state.picked[tab]
  if (isIntelTab(tab)) return normalizeAsrLanguageCode(meeting.language)
  if (tab === 'transcript') {
    const started = meeting.transcriptStatus !== 'NOT_STARTED' || meeting.sessionStatus === 'processing'
    return started ? meeting.language : ''
  }
  const { translationStatus, translation } = meeting
  const none = translationStatus === 'NOT_STARTED' || (translationStatus === 'FAILED' && !translation.length)
  return none ? '' : meeting.toLan
}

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

export interface LanguagePicker {
  value: string
  /** Each result changes its language only once. */
  shown: boolean
  disabled: boolean
}

export function languagePicker(view: DetailView, tab: MeetingTab): LanguagePicker {
  const { meeting, state, isLive } = view
  const busy: Record<MeetingTab, boolean> = {
    transcript: state.transcribing || isTranscriptStatusInFlight(meeting?.transcriptStatus ?? ''),
    translation: Boolean(state.translating) || isTranscriptStatusInFlight(meeting?.translationStatus ?? ''),
    summary: isIntelBusy(state.intel.summary),
    mindmap: isIntelBusy(state.intel.mindmap),
  }
  return {
    value: languageOf(view, tab),
    shown: (meeting?.[COUNT_OF_TAB[tab]] ?? 0) < 1 && !(isLive && isIntelTab(tab)),
    disabled: !isLive && busy[tab],
  }
}

const isIntelBusy = ({ starting, loading, status }: IntelState): boolean =>
  starting || loading || status === 'GENERATING'
