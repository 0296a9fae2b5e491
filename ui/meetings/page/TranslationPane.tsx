import { useTranslation } from 'react-i18next'
import { meetingDetailActions } from '../detail/meeting-detail-store'
import type { MeetingDetail } from '../detail/use-meeting-detail'
import type { MeetingListItem } from '../meeting-records'
import { SpokenLines } from '../transcript/SpokenLines'
import { Analyzing, Failed, PaneState, PaneText, StartButton } from '../PaneState'

export function TranslationPane({ detail, meeting }: { detail: MeetingDetail; meeting: MeetingListItem }) {
  const { t } = useTranslation()
  const { pane, busy, missing } = detail.translation
  const onClick = meetingDetailActions.startTranslation
  switch (pane) {
    case 'analyzing':
      return <Analyzing />
    case 'failed':
      return (
        <Failed
          id="meeting-translation-failed"
          name="translation"
          busy={busy}
          missing={missing}
          onClick={onClick}
        />
      )
    case 'lines':
      return (
        <SpokenLines
          kind="translation"
          meeting={meeting}
          active={detail.tab === 'translation'}
          outdated={busy}
        />
      )
    case 'selectLanguage':
      return <PaneText>{t('devices.ipc.meetingTranslationSelectTargetLangHint')}</PaneText>
    case 'start':
      return (
        <PaneState>
          <StartButton busy={busy} missing={missing} onClick={onClick}>
            {t('devices.ipc.startTranslation')}
          </StartButton>
        </PaneState>
      )
  }
}
