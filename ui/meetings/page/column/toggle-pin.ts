import { sessionSignal } from '../../../base/cloud/session-token'
import { logRendererError } from '../../../base/host/renderer-log'
import { useMeetingDataStore } from '../../meeting-data-store'
import type { MeetingListItem } from '../../meeting-records'
import { meetingService } from '../../meeting-service'

const underWay = new Set<string>()

/** Pinned meetings come first in the list. A second click while the first is under way does nothing. */
export async function togglePin({ id, pinned }: MeetingListItem): Promise<void> {
  if (!id || underWay.has(id)) return
  const { markMeetingPinnedLocally, reloadMeetings } = useMeetingDataStore.getState()
  const session = sessionSignal()
  underWay.add(id)
  try {
    await (pinned ? meetingService.unpinMeeting(id) : meetingService.pinMeeting(id))
    markMeetingPinnedLocally(id, !pinned)
  } catch (error) {
    return logRendererError('Sidebar.toggleMeetingPin', { sessionId: id, isPinned: pinned, error })
  } finally {
    underWay.delete(id)
  }
  if (!session.aborted) await reloadMeetings({ force: true })
}
