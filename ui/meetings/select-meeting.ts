import { selectScopedMeetings, useMeetingDataStore } from './meeting-data-store'

/** After so many pages the meeting is no longer looked for: nobody would wait for more. */
const MOST_PAGES = 20

/**
 * Selects a meeting by its id. For an older meeting, further pages of the list are fetched. Whoever has left meanwhile
 * (`wanted` is aborted) may have opened another meeting, which stays open.
 */
export async function selectMeeting(id: string, wanted: AbortSignal): Promise<void> {
  for (let fetched = 0; !wanted.aborted; fetched++) {
    const state = useMeetingDataStore.getState()
    const meeting = selectScopedMeetings(state).find(listed => listed.id === id)
    // Nobody waits for the meeting's record here: the meetings page shows that it is being loaded.
    if (meeting) return void state.openMeeting(id)
    if (fetched === MOST_PAGES || !(await state.loadNextMeetings())) return
  }
}
