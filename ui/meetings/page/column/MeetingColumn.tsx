import { PanelLeftClose } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button, IconButton } from '../../../shell/components/Button'
import { RecordIcon } from '../../../shell/components/icons'
import { useSettingsStore } from '../../../shell/stores/settings-store'
import { selectLiveSessionId, useLiveMeetingStore } from '../../live-meeting-store'
import { selectActiveMeeting, useMeetingDataStore } from '../../meeting-data-store'
import type { MeetingListItem } from '../../meeting-records'
import { startRecording } from '../../session/start-meeting'
import { DeleteMeetingDialog } from './DeleteMeetingDialog'
import { MeetingRow } from './MeetingRow'
import { RenameMeetingDialog } from './RenameMeetingDialog'
import { useListedMeetings } from './use-listed-meetings'
import { useNextPages } from './use-next-pages'

/** Between the rail and the page: a new meeting, and those that were recorded. */
export function MeetingColumn() {
  const { t } = useTranslation()
  const setCollapsed = useSettingsStore(state => state.setSecondaryNavCollapsed)
  const isRecording = useLiveMeetingStore(state => selectLiveSessionId(state) !== '')
  const startNew = t('sidebar.meetingsSidebarStartNew')
  return (
    <aside className="list-column">
      <div className="list-column-head">
        <Button
          icon={RecordIcon}
          className="spacer"
          title={startNew}
          disabled={isRecording}
          onClick={() => void startRecording()}
        >
          {startNew}
        </Button>
        <IconButton
          icon={PanelLeftClose}
          label={t('sidebar.collapseMeetingsPanel')}
          onClick={() => setCollapsed(true)}
        />
      </div>
      <h2 className="list-column-title">{t('devices.ipc.meetingRecords')}</h2>
      <MeetingList />
    </aside>
  )
}

function MeetingList() {
  const { t } = useTranslation()
  const listed = useListedMeetings()
  const selectedId = useMeetingDataStore(state => selectActiveMeeting(state)?.id)
  const meetingLoading = useMeetingDataStore(state => state.meetingLoading)
  const isComplete = useMeetingDataStore(state => !state.meetingHasNext && state.meetings.length > 0)
  const end = useNextPages()
  const [renamed, setRenamed] = useState<MeetingListItem | null>(null)
  const [deleted, setDeleted] = useState<MeetingListItem | null>(null)

  if (listed.length === 0 && !meetingLoading)
    return <p className="list-empty">{t('devices.ipc.noMeetingsTitle')}</p>
  return (
    <div className="list">
      {listed.map(meeting => (
        <MeetingRow
          key={meeting.id}
          meeting={meeting}
          isCurrent={meeting.id === selectedId}
          onRename={() => setRenamed(meeting)}
          onDelete={() => setDeleted(meeting)}
        />
      ))}
      <p ref={end} className="list-empty">
        {meetingLoading && t('devices.ipc.loading')}
        {!meetingLoading && isComplete && t('devices.ipc.noMore')}
      </p>
      {renamed && <RenameMeetingDialog meeting={renamed} onClose={() => setRenamed(null)} />}
      {deleted && <DeleteMeetingDialog meeting={deleted} onClose={() => setDeleted(null)} />}
    </div>
  )
}
