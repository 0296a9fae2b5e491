import { useMeetingDataStore } from '../meeting-data-store'
import { isMeetingProcessing } from '../meeting-records'

const LOOK_EVERY_MS = 10_000

/** Refreshes listed meetings that the cloud still works on, so that their entries show when it has finished. */
export function followUnfinishedMeetings(): () => void {
  const look = () => {
    const { meetings, meetingDataScopeReady, refreshMeeting } = useMeetingDataStore.getState()
    if (!meetingDataScopeReady) return
    for (const { id, sessionStatus, transcriptStatus } of meetings) {
      if (isMeetingProcessing(sessionStatus, transcriptStatus))
        refreshMeeting(id, { httpShowError: false }).catch(() => undefined) // asked again after `LOOK_EVERY_MS`
    }
  }
  const timer = setInterval(look, LOOK_EVERY_MS)
  return () => clearInterval(timer)
}
