import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { PageHead } from '../../base/components/Page'
import { TabList, TabPanel, Tabs } from '../../base/components/Tabs'
import { ConfirmDialog } from '../../base/dialogs/ConfirmDialog'
import { isIntelTab, type MeetingTab } from '../detail/detail-state'
import { meetingDetailActions } from '../detail/meeting-detail-store'
import type { MeetingDetail } from '../detail/use-meeting-detail'
import { ExportButton } from '../export/ExportButton'
import { openLiveTab, useTabOfLiveMode } from '../live/live-tabs'
import { LiveTranscriptPane, LiveTranslationPane } from '../live/LivePanes'
import { LiveTabLanguage } from '../live/LiveTabLanguage'
import { RecordingBar } from '../live/RecordingBar'
import type { MeetingListItem } from '../meeting-records'
import { MeetingRecordingPlaybackBar } from '../player/MeetingRecordingPlaybackBar'
import { useMeetingRecording } from '../player/use-meeting-recording'
import { ExpandColumnButton } from '../../base/chrome/ColumnButtons'
import { usePageShown } from '../use-page-shown'
import { formatMeetingDuration } from './format-meeting-duration'
import { MindMapPane, SummaryPane } from './IntelPane'
import { TabLanguage } from '../TabLanguage'
import { SpokenResult } from './SpokenResult'
import { TranscriptPane } from './TranscriptPane'
import { TranslationPane } from './TranslationPane'

const TABS: { value: MeetingTab; label: string }[] = [
  { value: 'transcript', label: 'devices.ipc.meetingDetailTabShortTranscript' },
  { value: 'translation', label: 'devices.ipc.meetingDetailTabShortTranslation' },
  { value: 'summary', label: 'devices.ipc.meetingDetailTabShortSummary' },
  { value: 'mindmap', label: 'devices.ipc.meetingDetailTabShortMindmap' },
]

const PANEL = 'flex min-h-0 flex-1 flex-col'

interface MeetingViewProps {
  detail: MeetingDetail
  meeting: MeetingListItem
}

/** One meeting: its title, and transcript, translation, summary and mind map as tabs. */
export function MeetingView({ detail, meeting }: MeetingViewProps) {
  const { t } = useTranslation()
  const { tab, isLive, record, languageSwitch } = detail
  // Everything else is made from the transcript: until it is there, all tabs offer what makes one.
  const offeredTab = isLive || detail.transcript.pane === 'lines' ? tab : 'transcript'
  const outlivesTranscript =
    tab === 'translation' && detail.transcript.pane === 'failed' && detail.translation.pane === 'lines'
  const contentOf = (one: MeetingTab) => (isIntelTab(one) ? detail.intel[one] : detail[one])
  const { language } = contentOf(offeredTab)
  const tabs = TABS.map(({ value, label }) => ({ value, label: t(label) }))
  const recording = useMeetingRecording(meeting, isLive)
  // The player's place is kept while the recording of a recorded meeting is still being looked up.
  const isRecorded = meeting.sessionStatus === 'processing' || (meeting.durationSeconds ?? 0) > 0
  const hasPlayer = recording ?? (recording === undefined && isRecorded)
  useTabOfLiveMode(isLive)
  const isPageShown = usePageShown()
  useEffect(() => {
    if (!isPageShown) meetingDetailActions.cancelLanguageSwitch()
  }, [isPageShown])
  const time = meeting.date.trim()
    ? t('devices.ipc.meetingDetailTimeLabel') + meeting.date
    : formatMeetingDuration(meeting.durationSeconds, t)
  return (
    <main id="meetings-page" className="sheet relative">
      <ExpandColumnButton id="meetings-expand-secondary" label={t('sidebar.expandMeetingsPanel')} />
      <PageHead title={meeting.title} subtitle={time}>
        {!isLive && <ExportButton meeting={meeting} recording={recording ?? null} />}
      </PageHead>
      <Tabs value={tab} onChange={isLive ? openLiveTab : meetingDetailActions.openTab} className={PANEL}>
        <div className="column tab-row">
          <TabList tabs={tabs} />
          {isLive ? (
            <LiveTabLanguage tab={tab} />
          ) : (
            record !== 'notLoaded' &&
            language.shown && (
              <TabLanguage
                tab={offeredTab}
                value={record === 'known' ? language.value : meeting.language}
                disabled={language.disabled || record === 'loading'}
                onPick={meetingDetailActions.pickLanguage}
              />
            )
          )}
        </div>
        {offeredTab === tab || outlivesTranscript ? (
          <Panels detail={detail} meeting={meeting} />
        ) : (
          <TabPanel value={tab} className={PANEL}>
            <TranscriptPane detail={detail} meeting={meeting} />
          </TabPanel>
        )}
        {record === 'known' &&
          !isLive &&
          tabs
            .filter(({ value }) => value === 'transcript' || value === tab)
            .map(({ value, label }) => (
              <SpokenResult
                key={meeting.id + value}
                name={label}
                pane={contentOf(value).pane}
                busy={contentOf(value).busy}
              />
            ))}
      </Tabs>
      {hasPlayer && (
        <MeetingRecordingPlaybackBar
          recording={recording ?? undefined}
          meetingSeconds={meeting.durationSeconds}
          hidden={isIntelTab(tab)}
        />
      )}
      {isLive && <RecordingBar />}
      <ConfirmDialog
        id={
          languageSwitch && isIntelTab(languageSwitch.tab)
            ? 'meeting-intel-lang-switch-confirm'
            : 'meeting-lang-switch-confirm'
        }
        open={languageSwitch !== null}
        title={t('devices.ipc.meetingDetailIntelLangSwitchConfirmTitle')}
        message={t('devices.ipc.meetingDetailIntelLangSwitchConfirmMessage')}
        cancelLabel={t('actions.cancel')}
        confirmLabel={t('actions.confirm')}
        onCancel={meetingDetailActions.cancelLanguageSwitch}
        onConfirm={meetingDetailActions.confirmLanguageSwitch}
      />
    </main>
  )
}

function Panels({ detail, meeting }: MeetingViewProps) {
  const { tab, isLive } = detail
  return (
    <>
      {/* Hidden transcripts and translations stay mounted, so that they keep their scroll position. */}
      <TabPanel value="transcript" forceMount hidden={tab !== 'transcript'} className={PANEL}>
        {isLive ? (
          <LiveTranscriptPane active={tab === 'transcript'} />
        ) : (
          <TranscriptPane key={meeting.id} detail={detail} meeting={meeting} />
        )}
      </TabPanel>
      <TabPanel value="translation" forceMount hidden={tab !== 'translation'} className={PANEL}>
        {isLive ? (
          <LiveTranslationPane active={tab === 'translation'} />
        ) : (
          <TranslationPane key={meeting.id} detail={detail} meeting={meeting} />
        )}
      </TabPanel>
      <TabPanel value="summary" className={PANEL}>
        <SummaryPane detail={detail} />
      </TabPanel>
      <TabPanel value="mindmap" className={PANEL}>
        <MindMapPane detail={detail} />
      </TabPanel>
    </>
  )
}
