import { useEffect, useMemo } from 'react'
import { useNetworkOnline } from '../../base/cloud/network'
import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { selectActiveMeeting, useMeetingDataStore } from '../meeting-data-store'
import { toUnlistedMeeting, type MeetingListItem } from '../meeting-records'
import type { IntelTab } from '../meeting-service'
import { useLanguageToOrder } from '../picked-languages'
import {
  languagePicker,
  missingLanguage,
  type DetailState,
  type DetailView,
  type IntelState,
  type LanguagePicker,
  type MeetingTab,
} from './detail-state'
import { followShownMeeting, meetingDetailActions, useMeetingDetailStore } from './meeting-detail-store'
import { followUnfinishedMeetings } from './unfinished-meetings'
import {
  intelPane,
  transcriptPane,
  translationPane,
  type IntelPane,
  type TranscriptPane,
  type TranslationPane,
} from './panes'

interface TabContent<Pane> {
  /** What the tab shows now. */
  pane: Pane
  language: LanguagePicker
  /** The text that asks for the language without which the tab's job can't begin. */
  missing: string | undefined
  /** A job was started from here and runs: the tab is dimmed, its button says "Starting...". */
  busy: boolean
}

export interface MeetingDetail {
  /** Null shows the landing. Its `transcript` and `translation` are the lines of the first two tabs. */
  meeting: MeetingListItem | null
  /** The meeting is being recorded at this moment. */
  isLive: boolean
  /** Whether the meeting's record is loaded, which tells if it has been transcribed, translated and so on. */
  record: 'known' | 'loading' | 'notLoaded'
  tab: MeetingTab
  transcript: TabContent<TranscriptPane>
  translation: TabContent<TranslationPane>
  /** `text` is Markdown for the summary, JSON for the mind map; `errorText` is for `describeIntelError`. */
  intel: Record<IntelTab, TabContent<IntelPane> & Pick<IntelState, 'text' | 'errorText'>>
  /** Set while the user is asked "Switch language?". */
  languageSwitch: DetailState['languageSwitch']
}

/** The shown meeting as the page draws it. What can be done with it is in `meetingDetailActions`. */
export function useMeetingDetail(): MeetingDetail {
  const selected = useMeetingDataStore(selectActiveMeeting)
  const liveMeeting = useLiveMeetingStore(state => state.liveMeeting)
  const liveId = useLiveMeetingStore(selectLiveSessionId)
  const isCreating = useLiveMeetingStore(state => state.meetingCreateLoading)
  const missing = useMeetingDataStore(({ missingDetail }) => missingDetail)
  const state = useMeetingDetailStore()

  const isUnderWay = liveId !== '' || isCreating
  const unlisted = useMemo(
    () => (isUnderWay ? toUnlistedMeeting(liveMeeting) : null),
    [isUnderWay, liveMeeting],
  )
  const meeting = selected ?? unlisted
  const languageToOrder = useLanguageToOrder(meeting?.id ?? '')
  // While a meeting is being created, its id and `liveId` are both "".
  const view: DetailView = { meeting, isLive: isUnderWay && meeting?.id === liveId, state, languageToOrder }

  const languages = (tab: MeetingTab) => ({
    language: languagePicker(view, tab),
    missing: missingLanguage(view, tab),
  })
  const intel = (tab: IntelTab) => {
    const { text, errorText, starting, loading } = state.intel[tab]
    return { pane: intelPane(view, tab), ...languages(tab), busy: starting || loading, text, errorText }
  }
  const record =
    view.isLive || missing?.id !== meeting?.id ? 'known' : missing?.failed ? 'notLoaded' : 'loading'
  return {
    meeting,
    isLive: view.isLive,
    record,
    tab: state.tab,
    transcript: {
      pane: record === 'known' ? transcriptPane(view) : record,
      ...languages('transcript'),
      busy: state.transcribing,
    },
    translation: { pane: translationPane(view), ...languages('translation'), busy: state.translating },
    intel: { summary: intel('summary'), mindmap: intel('mindmap') },
    languageSwitch: state.languageSwitch,
  }
}

/** Runs the jobs of the shown meeting as long as the meetings page is open. Only that page calls it, once. */
export function useMeetingJobs(): void {
  const online = useNetworkOnline()
  useEffect(followShownMeeting, [])
  useEffect(followUnfinishedMeetings, [])
  useEffect(() => {
    if (online) meetingDetailActions.openTab(useMeetingDetailStore.getState().tab)
  }, [online])
}
