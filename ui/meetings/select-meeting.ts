import { selectScopedMeetings, useMeetingDataStore } from './meeting-data-store'

/** After so many pages the meeting is no longer looked for: nobody would wait for more. */
const MOST_PAGES = 20

/** Selects a meeting by its id. For an older meeting, further pages of the list are fetched. */
export async function selectMeeting(id: string): Promise<void> {
  for (let fetched = 0; ; fetched++) {
    const state = useMeetingDataStore.getState()
    const meeting = selectScopedMeetings(state).find(listed => listed.id === id)
    // Nobody waits for the meeting's record here: the meetings page shows that it is being loaded.
    if (meeting) return void state.openMeeting(id)
    if (!state.meetingHasNext || fetched === MOST_PAGES) return
    await state.loadNextMeetings()
    if (useMeetingDataStore.getState().meetingPage === state.meetingPage) return
  }
}
