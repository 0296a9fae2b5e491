import { logRendererError } from '../../../base/host/renderer-log'
import { useMeetingDataStore } from '../../meeting-data-store'
import type { MeetingListItem } from '../../meeting-records'
import { meetingService } from '../../meeting-service'

const underWay = new Set<string>()

/** Pinned meetings come first in the list. A second click while the first is under way does nothing. */
export async function togglePin({ id, pinned }: MeetingListItem): Promise<void> {
  if (!id || underWay.has(id)) return
  underWay.add(id)
  try {
    await (pinned ? meetingService.unpinMeeting(id) : meetingService.pinMeeting(id))
    const { markMeetingPinnedLocally, reloadMeetings } = useMeetingDataStore.getState()
    markMeetingPinnedLocally(id, !pinned)
    await reloadMeetings({ force: true })
  } catch (error) {
    logRendererError('Sidebar.toggleMeetingPin', { sessionId: id, isPinned: pinned, error })
  } finally {
    underWay.delete(id)
  }
}
