import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { useMeetingDataStore } from '../meeting-data-store'
import { isBeingRecorded, isMeetingProcessing } from '../meeting-records'

const LOOK_EVERY_MS = 10_000

/**
 * Refreshes listed meetings that the cloud still works on, so that their entries show when it has finished, and the open
 * one while another computer records it.
 */
export function followUnfinishedMeetings(): () => void {
  const look = () => {
    const { meetings, selectedId, meetingDataScopeReady, refreshMeeting } = useMeetingDataStore.getState()
    if (!meetingDataScopeReady) return
    const liveId = selectLiveSessionId(useLiveMeetingStore.getState())
    for (const meeting of meetings) {
      const { id, sessionStatus, transcriptStatus } = meeting
      const isRecordedElsewhere = isBeingRecorded(meeting) && id !== liveId
      if (isMeetingProcessing(sessionStatus, transcriptStatus) || (id === selectedId && isRecordedElsewhere))
        refreshMeeting(id, { httpShowError: false }).catch(() => undefined) // asked again after `LOOK_EVERY_MS`
    }
  }
  const timer = setInterval(look, LOOK_EVERY_MS)
  return () => clearInterval(timer)
}
