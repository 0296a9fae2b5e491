import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { CollapseColumnButton } from '../../../base/chrome/ColumnButtons'
import { Button } from '../../../base/components/Button'
import { RecordIcon } from '../../../base/components/icons'
import { hasLiveMeeting, selectLiveSessionId, useLiveMeetingStore } from '../../live-meeting-store'
import { selectActiveMeeting, selectScopedMeetings, useMeetingDataStore } from '../../meeting-data-store'
import { findMeeting } from '../../meeting-list-rules'
import type { MeetingListItem } from '../../meeting-records'
import { startRecording } from '../../session/start-meeting'
import { DeleteMeetingDialog } from './DeleteMeetingDialog'
import { MeetingListEnd } from './MeetingListEnd'
import { MeetingRow } from './MeetingRow'
import { useRecordMark } from './RecordMarkStep'
import { RenameMeetingDialog } from './RenameMeetingDialog'

/** The column between the rail and the page: a button for a new meeting, and the list of meetings. */
export function MeetingColumn() {
  const { t } = useTranslation()
  useEffect(refreshMeetings, [])
  const isRecording = useLiveMeetingStore(hasLiveMeeting)
  const isMarked = useRecordMark()
  const startNew = t('sidebar.meetingsSidebarStartNew')
  return (
    <aside className="list-column">
      <div className="list-column-head">
        <Button
          icon={RecordIcon}
          className="spacer"
          title={startNew}
          disabled={isRecording}
          data-on={isMarked || undefined}
          onClick={() => {
            useRecordMark.setState(true)
            void startRecording()
          }}
        >
          {startNew}
        </Button>
        <CollapseColumnButton label={t('sidebar.collapseMeetingsPanel')} />
      </div>
      <h2 className="list-column-title">{t('devices.ipc.meetingRecords')}</h2>
      <MeetingList />
    </aside>
  )
}

/** Loads the list again, since an earlier attempt may have failed. */
function refreshMeetings(): void {
  const { meetingDataScopeReady, showMeetings } = useMeetingDataStore.getState()
  if (meetingDataScopeReady) void showMeetings()
}

function MeetingList() {
  const { t } = useTranslation()
  const navigate = useNavigate()
  const listed = useMeetingDataStore(selectScopedMeetings)
  const selectedId = useMeetingDataStore(state => selectActiveMeeting(state)?.id)
  const liveId = useLiveMeetingStore(selectLiveSessionId)
  const hasRecords = listed.some(({ id }) => id !== liveId)
  const [renamed, setRenamed] = useState<MeetingListItem | null>(null)
  const [deleted, setDeleted] = useState<MeetingListItem | null>(null)
  const askedAbout = (renamed ?? deleted)?.id

  return (
    <div ref={useOpenRowInView(listed, selectedId)} className="list">
      {listed.map(meeting => (
        <MeetingRow
          key={meeting.id}
          meeting={meeting}
          isCurrent={meeting.id === selectedId}
          isAskedAbout={meeting.id === askedAbout}
          navigate={navigate}
          onRename={setRenamed}
          onDelete={setDeleted}
        />
      ))}
      <MeetingListEnd
        className="list-empty"
        loading={t('devices.ipc.loading')}
        complete={
          listed.length === 0 ? t('devices.ipc.noMeetingsTitle') : hasRecords && t('devices.ipc.noMore')
        }
      />
      {renamed && <RenameMeetingDialog meeting={renamed} onClose={() => setRenamed(null)} />}
      {deleted && <DeleteMeetingDialog meeting={deleted} onClose={() => setDeleted(null)} />}
    </div>
  )
}

/** Scrolls to the open meeting's row whenever another one is opened. After a deletion the user keeps their place. */
function useOpenRowInView(listed: MeetingListItem[], selectedId: string | undefined) {
  const list = useRef<HTMLDivElement>(null)
  const before = useRef<string>(undefined)
  const showRow = useEffectEvent(() => {
    const isDeleted = before.current !== undefined && !findMeeting(listed, before.current)
    before.current = selectedId
    if (!isDeleted) list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' })
  })
  useLayoutEffect(() => showRow(), [selectedId])
  return list
}
