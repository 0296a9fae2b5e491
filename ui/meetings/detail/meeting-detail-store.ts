import { create } from 'zustand'
import { renewableSignal } from '../../base/renewable-signal'
import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { selectActiveMeeting, useMeetingDataStore } from '../meeting-data-store'
import type { IntelTab } from '../meeting-service'
import { pickedLanguages } from '../picked-languages'
import type { DetailPage } from './detail-page'
import {
  freshDetail,
  isIntelTab,
  isUntranslated,
  languagePicker,
  type DetailState,
  type DetailView,
  type MeetingTab,
} from './detail-state'
import { dueWork, type Work } from './due-work'
import { generateMeetingIntel, loadMeetingIntel, pickIntelLanguage, regenerateMeetingIntel } from './intel'
import { runTranscription } from './transcription'
import { runTranslation } from './translation'

/** What the meetings page knows of the shown meeting, beside its record in `useMeetingDataStore`. */
export const useMeetingDetailStore = create<DetailState>()(() => freshDetail(''))

const { getState, setState } = useMeetingDetailStore
const shown = renewableSignal()
const loads: Record<IntelTab, ReturnType<typeof renewableSignal>> = {
  summary: renewableSignal(),
  mindmap: renewableSignal(),
}

const page: DetailPage = {
  view: look,
  change: setState,
  changeIntel: (tab, patch) =>
    setState(({ intel }) => ({ intel: { ...intel, [tab]: { ...intel[tab], ...patch } } })),
  shown: shown.current,
  nextLoad: tab => AbortSignal.any([shown.current(), loads[tab].renew()]),
}

function look(): DetailView {
  const meeting = selectActiveMeeting(useMeetingDataStore.getState())
  const liveId = selectLiveSessionId(useLiveMeetingStore.getState())
  return {
    meeting,
    isLive: liveId !== '' && meeting?.id === liveId,
    state: getState(),
    languageToOrder: meeting ? pickedLanguages(meeting.id).transcript : undefined,
  }
}

/** Takes one step for the shown meeting. Each step changes a store, which calls this function for the next one. */
function follow(): void {
  const view = look()
  const { meeting, isLive, state } = view
  // A meeting starts with a fresh state when its recording has ended, though it keeps its id.
  const key = meeting ? `${isLive ? 'live' : 'recorded'}:${meeting.id}` : ''
  if (key !== state.shownKey) {
    shown.renew()
    setState(freshDetail(key, meeting ? pickedLanguages(meeting.id) : {}))
    return
  }
  const work = dueWork(view)
  if (work) carryOut(work)
}

function carryOut(work: Work): void {
  if (work === 'transcribe') void runTranscription(page)
  else if (work === 'followTranscription') void runTranscription(page, { skipSubmit: true })
  else if (work === 'translate' || work === 'followTranslation') void runTranslation(page)
  else void loadMeetingIntel(page, work.load, work.language)
}

/** Runs the jobs of the shown meeting as long as the page lives. Answers the function that stops them. */
export function followShownMeeting(): () => void {
  const stops = [useMeetingDetailStore, useMeetingDataStore, useLiveMeetingStore].map(store =>
    store.subscribe(follow),
  )
  follow()
  return () => {
    stops.forEach(stop => stop())
    shown.renew()
    setState(freshDetail(''))
  }
}

/** What the user can do with the shown meeting. */
export const meetingDetailActions = {
  openTab: (tab: MeetingTab): void => {
    // Jobs that failed or took too long are followed again when the user comes back to their tab.
    setState({ tab, resumed: { transcript: false, translation: false } })
    if (isIntelTab(tab) && !getState().intel[tab].loading) page.changeIntel(tab, { askedFor: '' })
  },

  /** The first language counts at once. The user confirms a change of what is there, since it's possible only once. */
  pickLanguage: (tab: MeetingTab, code: string): void => {
    const view = look()
    const { shown: offered, disabled, value } = languagePicker(view, tab)
    if (!offered || disabled || !code || code === value) return
    const isMissing = isIntelTab(tab)
      ? view.state.intel[tab].status === 'NOT_STARTED'
      : tab === 'translation' && view.meeting && isUntranslated(view.meeting)
    if (value && !isMissing) setState({ languageSwitch: { tab, code } })
    else applyLanguage(tab, code)
  },
  confirmLanguageSwitch: (): void => {
    const { languageSwitch } = getState()
    if (!languageSwitch) return
    setState({ languageSwitch: null })
    const { tab, code } = languageSwitch
    if (isIntelTab(tab)) return void regenerateMeetingIntel(page, tab, code)
    // While the question stood, the language that was picked during the recording may have been ordered, or another one on
    // another computer. The cloud takes no second change.
    const { shown: offered, disabled } = languagePicker(look(), tab)
    if (offered && !disabled) applyLanguage(tab, code)
  },
  cancelLanguageSwitch: () => setState({ languageSwitch: null }),

  retryTranscription: () => void runTranscription(page),
  startTranslation: () => void runTranslation(page),
  generateIntel: (tab: IntelTab) => void generateMeetingIntel(page, tab),
}

function applyLanguage(tab: MeetingTab, code: string): void {
  if (isIntelTab(tab)) return pickIntelLanguage(page, tab, code)
  setState(({ picked }) => ({
    picked: { ...picked, [tab]: code },
    ...(tab === 'transcript' ? { transcriptionRequested: true } : { translationRequested: true }),
  }))
}
