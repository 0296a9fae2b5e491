import { useMeetingDataStore } from '../meeting-data-store'
import { isMeetingProcessing } from '../meeting-records'

const LOOK_EVERY_MS = 10_000

/** The cloud also works on meetings that nobody has open: their entries say when that is over. */
export function followUnfinishedMeetings(): () => void {
  const look = () => {
    const { meetings, meetingDataScopeReady, refreshMeeting } = useMeetingDataStore.getState()
    if (!meetingDataScopeReady) return
    for (const { id, sessionStatus, transcriptStatus } of meetings) {
      if (isMeetingProcessing(sessionStatus, transcriptStatus))
        refreshMeeting(id, { httpShowError: false }).catch(() => undefined) // the next look tells
    }
  }
  const timer = setInterval(look, LOOK_EVERY_MS)
  return () => clearInterval(timer)
}
