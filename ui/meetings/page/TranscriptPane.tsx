import { useTranslation } from 'react-i18next'
import { WaitingLine } from '../../base/components/Waiting'
import { meetingDetailActions } from '../detail/meeting-detail-store'
import type { MeetingDetail } from '../detail/use-meeting-detail'
import { useMeetingDataStore } from '../meeting-data-store'
import type { MeetingListItem } from '../meeting-records'
import { SpokenLines } from '../transcript/SpokenLines'
import { Analyzing, AnalyzingLine, Failed, FailedLine, PaneText, StateLine, Waiting } from '../PaneState'

const ANALYZING_ID = 'meeting-detail-analyzing-tip'

export function TranscriptPane({ detail, meeting }: { detail: MeetingDetail; meeting: MeetingListItem }) {
  const { t } = useTranslation()
  const { pane, busy, missing } = detail.transcript
  const active = detail.tab === 'transcript'
  const retry = { name: 'transcription', busy, missing, onClick: meetingDetailActions.retryTranscription }
  const loadAgain = {
    name: 'record',
    reason: t('errors.loadFailed'),
    busy: false,
    onClick: () => void useMeetingDataStore.getState().openMeeting(meeting.id),
  }
  const isHeard = pane !== 'lines' && pane !== 'noSpeech' && active && Boolean(meeting.heard?.length)
  if (pane === 'lines' || isHeard) {
    return (
      <>
        {/* One list for both, so that the reader keeps their place when the transcript comes. */}
        <SpokenLines
          kind={isHeard ? 'heard' : 'transcript'}
          meeting={meeting}
          active={active}
          outdated={isHeard || busy}
          // A meeting that has just ended goes on with its last words. One whose record is missing was opened later.
          startsAtEnd={isHeard && detail.record === 'known'}
        />
        {/* Covers the empty end of the list: the text doesn't move when the meeting ends, nor when this line goes. */}
        {isHeard && (
          <div className="relative z-1 -mt-12 flex-none bg-surface pb-2">
            <StateLine>
              {pane === 'loading' && <WaitingLine>{t('devices.ipc.loading')}</WaitingLine>}
              {pane === 'notLoaded' && <FailedLine {...loadAgain} />}
              {pane === 'analyzing' && <AnalyzingLine id={ANALYZING_ID} />}
              {pane === 'recording' && <WaitingLine>{t('devices.ipc.meetingListRecording')}</WaitingLine>}
              {pane === 'failed' && <FailedLine {...retry} />}
              {pane === 'empty' && <p className="muted">{t('devices.ipc.transcriptNotStarted')}</p>}
            </StateLine>
          </div>
        )}
      </>
    )
  }
  switch (pane) {
    case 'loading':
      return <Waiting>{t('devices.ipc.loading')}</Waiting>
    case 'notLoaded':
      return <Failed {...loadAgain} />
    case 'failed':
      return <Failed id="meeting-transcript-failed" {...retry} />
    case 'analyzing':
      return <Analyzing id={ANALYZING_ID} />
    case 'recording':
      return <Waiting>{t('devices.ipc.meetingListRecording')}</Waiting>
    case 'noSpeech':
      return <PaneText>{t('devices.ipc.noTranscript')}</PaneText>
    case 'empty':
      return <PaneText>{t('devices.ipc.transcriptNotStarted')}</PaneText>
  }
}
