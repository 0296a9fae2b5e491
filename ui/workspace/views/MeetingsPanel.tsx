import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { Checkbox } from '../../base/components/Toggles'
import { WaitingLine } from '../../base/components/Waiting'
import { selectScopedMeetings, useMeetingDataStore } from '../../meetings/meeting-data-store'
import { MeetingListEnd } from '../../meetings/page/column/MeetingListEnd'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { ReferencePanel } from './ReferencePanel'

export function MeetingsPanel({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation()
  const { setTemporaryReference } = useMeetingWorkspaceStore.getState()
  const clear = () => setTemporaryReference({ meetingIds: [], meetingNames: [] })
  return (
    <ReferencePanel
      title={t('meetingWorkspace.composer.selectMeetings')}
      hint={t('meetingWorkspace.composer.meetingHint')}
      onClose={onClose}
    >
      <MeetingList />
      <footer>
        <Button variant="quiet" small onClick={clear}>
          {t('meetingWorkspace.composer.clearMeetings')}
        </Button>
        <Button variant="secondary" small onClick={onClose}>
          {t('meetingWorkspace.composer.done')}
        </Button>
      </footer>
    </ReferencePanel>
  )
}

function MeetingList() {
  const { t } = useTranslation()
  const listed = useMeetingDataStore(selectScopedMeetings)
  const { meetingIds, meetingNames } = useMeetingWorkspaceStore(state => state.temporaryReference)
  const { setTemporaryReference } = useMeetingWorkspaceStore.getState()
  useEffect(() => void useMeetingDataStore.getState().showMeetings(), [])

  // A ticked meeting that has left the list can still be unticked.
  const ticked = meetingIds.map((id, at) => ({ id, title: meetingNames[at] ?? '' }))
  const shown = [...ticked.filter(({ id }) => !listed.some(meeting => meeting.id === id)), ...listed]
  const toggle = ({ id, title }: { id: string; title: string }, isTicked: boolean) => {
    const next = isTicked ? [...ticked, { id, title }] : ticked.filter(meeting => meeting.id !== id)
    setTemporaryReference({
      mode: 'meetings',
      meetingIds: next.map(meeting => meeting.id),
      meetingNames: next.map(meeting => meeting.title),
    })
  }
  return (
    <div className="picker-list">
      {shown.map(({ id, title }) => (
        <label key={id} className="picker-item" title={title}>
          <Checkbox
            checked={meetingIds.includes(id)}
            aria-label={title}
            onChange={isTicked => toggle({ id, title }, isTicked)}
          />
          <span>{title}</span>
        </label>
      ))}
      <MeetingListEnd
        className="picker-rest"
        loading={<WaitingLine>{t('meetingWorkspace.composer.loadingMeetings')}</WaitingLine>}
        complete={shown.length === 0 && t('meetingWorkspace.composer.noMeetings')}
      />
    </div>
  )
}
