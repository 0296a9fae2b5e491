import { selectScopedMeetings, useMeetingDataStore } from './meeting-data-store'

/** Nobody waits for more of them. */
const MOST_PAGES = 20

/** Selects a meeting that somebody knows by its id only. The list holds the newest ones: older ones are fetched. */
export async function selectMeeting(id: string): Promise<void> {
  for (let fetched = 0; ; fetched++) {
    const state = useMeetingDataStore.getState()
    const meeting = selectScopedMeetings(state).find(listed => listed.id === id)
    // What it holds arrives on its page.
    if (meeting) return void state.loadMeetingDetail(meeting)
    if (!state.meetingHasNext || fetched === MOST_PAGES) return
    await state.fetchMeetingPage(state.meetingPage + 1, true)
    if (useMeetingDataStore.getState().meetingPage === state.meetingPage) return
  }
}
