import { Pencil, Pin, Trash2 } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import type { NavigateFunction } from 'react-router'
import { IconButton } from '../../../base/components/Button'
import { classes } from '../../../base/components/classes'
import type { Icon } from '../../../base/components/icons'
import { ContextMenu, MenuItem } from '../../../base/components/ContextMenu'
import { isRecordingStopped, selectLiveSessionId, useLiveMeetingStore } from '../../live-meeting-store'
import { useMeetingDataStore } from '../../meeting-data-store'
import { hasMeetingTranscriptData, isMeetingProcessing, type MeetingListItem } from '../../meeting-records'
import { MeetingStatusBadge } from './MeetingStatusBadge'
import { togglePin } from './toggle-pin'

const UnpinIcon: Icon = ({ className }) => <Pin className={classes(className, 'rotate-180')} />

/**
 * A meeting in the list, with its menu under the right button. There may be thousands, so each is drawn again only when
 * it has changed.
 */
export const MeetingRow = memo(function MeetingRow({
  meeting,
  isCurrent,
  isAskedAbout,
  navigate,
  onRename,
  onDelete,
}: {
  meeting: MeetingListItem
  isCurrent: boolean
  /** A dialog about this meeting is open. The row is marked meanwhile, as it is while its menu is open. */
  isAskedAbout: boolean
  /** Given by the list: `useNavigate` would draw every row again whenever a meeting is opened. */
  navigate: NavigateFunction
  onRename: (meeting: MeetingListItem) => void
  onDelete: (meeting: MeetingListItem) => void
}) {
  const { t } = useTranslation()
  const isLive = useLiveMeetingStore(state => selectLiveSessionId(state) === meeting.id)
  const { title, date, pinned } = meeting

  const open = () => {
    const silent = hasMeetingTranscriptData(meeting)
    void useMeetingDataStore.getState().openMeeting(meeting.id, { silent, chosen: true })
    void navigate('/meetings')
  }
  const row = (
    <div className="relative" data-asked={isAskedAbout || undefined}>
      <button type="button" className="row" aria-current={isCurrent || undefined} onClick={open}>
        <span className={classes('row-line', pinned && 'pr-6')}>
          <span className="row-title" title={title}>
            {title}
          </span>
        </span>
        <span className="row-line">
          <span className="row-meta">{date}</span>
          <Status meeting={meeting} isLive={isLive} />
        </span>
      </button>
      {pinned && (
        <IconButton
          small
          icon={Pin}
          className="absolute top-1.5 right-1.5"
          label={t('sidebar.meetingsContextMenuUnpin')}
          onClick={() => void togglePin(meeting)}
        />
      )}
    </div>
  )
  return (
    <ContextMenu target={row} label={t('sidebar.meetingsContextMenuAria')}>
      <MenuItem icon={pinned ? UnpinIcon : Pin} onSelect={() => void togglePin(meeting)}>
        {t(pinned ? 'sidebar.meetingsContextMenuUnpin' : 'sidebar.meetingsContextMenuPin')}
      </MenuItem>
      <MenuItem icon={Pencil} onSelect={() => onRename(meeting)}>
        {t('sidebar.meetingsContextMenuRename')}
      </MenuItem>
      <MenuItem
        icon={Trash2}
        danger
        disabled={isLive}
        title={isLive ? t('devices.ipc.meetingBusyDeleteMessage') : undefined}
        onSelect={() => onDelete(meeting)}
      >
        {t('actions.delete')}
      </MenuItem>
    </ContextMenu>
  )
})

function Status({ meeting, isLive }: { meeting: MeetingListItem; isLive: boolean }) {
  const { t } = useTranslation()
  const recorder = useLiveMeetingStore(state => state.recorderStatus)
  const stopped = useLiveMeetingStore(isRecordingStopped)
  if (isLive && stopped) return <MeetingStatusBadge label={t('devices.ipc.meetingListRecordingStopped')} />
  if (isLive && recorder === 'recording')
    return <MeetingStatusBadge label={t('devices.ipc.meetingListRecording')} />
  if (!isMeetingProcessing(meeting.sessionStatus, meeting.transcriptStatus)) return null
  return <MeetingStatusBadge variant="analyzing" label={t('devices.ipc.meetingListStatusProcessing')} />
}
