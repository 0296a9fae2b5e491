import type { SessionScope } from '#contract/meeting-workspace'
import { selectScopedMeetings, useMeetingDataStore } from '../meetings/meeting-data-store'
import type { MeetingListItem } from '../meetings/meeting-records'
import { refreshThread } from './conversation'
import { shownConversation } from './wanted'
import { meetingWorkspaceApi } from './workspace-service'
import { workspace } from './workspace-state'

export async function applySessionScope(wanted: SessionScope): Promise<void> {
  const meetings = selectScopedMeetings(useMeetingDataStore.getState())
  const scope = { ...wanted, ...computeScopeStats(wanted, meetings) }
  workspace.setState({ sessionScope: scope })
  const { currentConversationId: id } = workspace.getState()
  if (!id) return
  const signal = shownConversation.current()
  try {
    const answer = await meetingWorkspaceApi.updateScope(id, scope)
    // The service may have added a message about the new scope to the conversation.
    if (answer?.messages && !signal.aborted) await refreshThread()
  } catch (error) {
    console.warn('[meeting-workspace] The scope was not taken:', error)
  }
}

/** How many of the listed meetings the scope covers, and how long they are together. */
export function computeScopeStats(
  { meetingIds, dateFrom, dateTo }: SessionScope,
  meetings: Pick<MeetingListItem, 'id' | 'date' | 'durationSeconds'>[],
): Pick<SessionScope, 'meetingCount' | 'durationHours' | 'participantCount'> {
  const isWithin = (day = '') => day !== '' && (!dateFrom || day >= dateFrom) && (!dateTo || day <= dateTo)
  const covered = meetings.filter(({ id, date }) => {
    if (meetingIds.length > 0) return meetingIds.includes(id)
    return (!dateFrom && !dateTo) || isWithin(/^\d{4}-\d\d-\d\d/.exec(date)?.[0])
  })
  const seconds = covered.reduce((sum, { durationSeconds = 0 }) => sum + durationSeconds, 0)
  return {
    meetingCount: covered.length,
    durationHours: Math.round(seconds / 360) / 10,
    participantCount: 0,
  }
}
