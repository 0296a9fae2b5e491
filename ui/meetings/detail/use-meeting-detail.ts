import { useEffect, useMemo } from 'react'
import { selectLiveSessionId, useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { selectActiveMeeting, useMeetingDataStore } from '../meeting-data-store'
import type { MeetingListItem } from '../meeting-records'
import type { IntelTab } from '../meeting-service'
import {
  languagePicker,
  type DetailState,
  type DetailView,
  type IntelState,
  type LanguagePicker,
  type MeetingTab,
} from './detail-state'
import { followShownMeeting, useMeetingDetailStore } from './meeting-detail-store'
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
  /** A job was started from here and runs: the tab is dimmed, its button says "Starting...". */
  busy: boolean
}

export interface MeetingDetail {
  /** Null shows the landing. Its `transcript` and `translation` are the lines of the first two tabs. */
  meeting: MeetingListItem | null
  /** The meeting is being recorded at this moment. */
  isLive: boolean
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
  const state = useMeetingDetailStore()

  const isUnderWay = liveId !== '' || isCreating
  const unlisted = useMemo(
    () => (isUnderWay ? toUnlistedMeeting(liveMeeting) : null),
    [isUnderWay, liveMeeting],
  )
  const meeting = selected ?? unlisted
  const view: DetailView = { meeting, isLive: liveId !== '' && meeting?.id === liveId, state }

  const intel = (tab: IntelTab) => {
    const { text, errorText, starting, loading } = state.intel[tab]
    const language = languagePicker(view, tab)
    return { pane: intelPane(view, tab), language, busy: starting || loading, text, errorText }
  }
  return {
    meeting,
    isLive: view.isLive,
    tab: state.tab,
    transcript: {
      pane: transcriptPane(view),
      language: languagePicker(view, 'transcript'),
      busy: state.transcribing,
    },
    translation: {
      pane: translationPane(view),
      language: languagePicker(view, 'translation'),
      busy: state.translating !== false,
    },
    intel: { summary: intel('summary'), mindmap: intel('mindmap') },
    languageSwitch: state.languageSwitch,
  }
}

/** For the meetings page, once: its jobs run while it is there. */
export function useMeetingJobs(): void {
  useEffect(followShownMeeting, [])
}

/** The meeting in progress, before the cloud's list has it. */
export function toUnlistedMeeting(live: LiveMeeting | null): MeetingListItem {
  const language = live?.sourceLang ?? ''
  return {
    id: live?.sessionId.trim() ?? '',
    title: live?.title.trim() || '-',
    date: '',
    pinned: false,
    pinTime: null,
    language,
    fromLan: language,
    toLan: live?.targetLang || language,
    sessionStatus: 'live',
    transcriptStatus: 'NOT_STARTED',
    transcript: [],
    translationStatus: 'NOT_STARTED',
    translation: [],
  }
}
