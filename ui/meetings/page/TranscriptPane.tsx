import { useTranslation } from 'react-i18next'
import { meetingDetailActions } from '../detail/meeting-detail-store'
import type { MeetingDetail } from '../detail/use-meeting-detail'
import type { MeetingListItem } from '../meeting-records'
import { SpokenLines } from '../transcript/SpokenLines'
import { Analyzing, Failed, PaneText } from '../PaneState'

export function TranscriptPane({ detail, meeting }: { detail: MeetingDetail; meeting: MeetingListItem }) {
  const { t } = useTranslation()
  const { pane, busy, missing } = detail.transcript
  switch (pane) {
    case 'failed':
      return (
        <Failed
          id="meeting-transcript-failed"
          name="transcription"
          busy={busy}
          missing={missing}
          onClick={meetingDetailActions.retryTranscription}
        />
      )
    case 'analyzing':
      return <Analyzing id="meeting-detail-analyzing-tip" />
    case 'lines':
      return (
        <SpokenLines
          kind="transcript"
          meeting={meeting}
          active={detail.tab === 'transcript'}
          outdated={busy}
        />
      )
    case 'noSpeech':
      return <PaneText>{t('devices.ipc.noTranscript')}</PaneText>
    case 'empty':
      return <PaneText>{t('devices.ipc.transcriptNotStarted')}</PaneText>
  }
}
