import { selectLiveSessionId, useLiveMeetingStore } from '../../live-meeting-store'
import { selectActiveMeeting, selectScopedMeetings, useMeetingDataStore } from '../../meeting-data-store'
import { toUnlistedMeeting, type MeetingListItem } from '../../meeting-records'

/** The user's meetings; one that is being recorded is the newest until the cloud lists it. */
export function useListedMeetings(): MeetingListItem[] {
  const meetings = useMeetingDataStore(selectScopedMeetings)
  const active = useMeetingDataStore(selectActiveMeeting)
  const liveMeeting = useLiveMeetingStore(state => state.liveMeeting)
  const liveId = selectLiveSessionId({ liveMeeting })
  if (!liveId || meetings.some(({ id }) => id === liveId)) return meetings
  // The new meeting stands where the cloud will list it: below the pinned meetings.
  const pinned = meetings.filter(meeting => meeting.pinned)
  const others = meetings.filter(meeting => !meeting.pinned)
  return [...pinned, active?.id === liveId ? active : toUnlistedMeeting(liveMeeting), ...others]
}
