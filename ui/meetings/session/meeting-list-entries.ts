import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { useMeetingDataStore } from '../meeting-data-store'
import { toUnlistedMeeting } from '../meeting-records'
import { localTime } from './new-meeting-form'
import { orderTranscripts } from './order-transcript'

/** Opens a meeting that has just begun and adds it to the list. */
export async function listNewMeeting(live: LiveMeeting): Promise<void> {
  const { addRecording, reloadMeetings } = useMeetingDataStore.getState()
  // The cloud writes times to the minute.
  addRecording({ ...toUnlistedMeeting(live), date: localTime().slice(0, -3) })
  await reloadMeetings({ force: true })
}

/** Keeps what was heard of a meeting in its record. Call this before the meeting ends, which empties the live lists. */
export function keepHeardWords({ sessionId }: LiveMeeting): void {
  useLiveMeetingStore.getState().flushLiveLinesNow()
  const heard = useLiveMeetingStore
    .getState()
    .liveTranscriptLines.map(({ id, speaker, text, time }) => ({ id, speaker, text, time }))
  useMeetingDataStore.getState().keepHeardLines(sessionId, heard)
}

/** A meeting that has just ended stays where it is, and open if it was. */
export async function listEndedMeeting({ sessionId }: LiveMeeting): Promise<void> {
  const { markMeetingEndedLocally, reloadMeetings } = useMeetingDataStore.getState()
  markMeetingEndedLocally(sessionId)
  orderTranscripts()
  await reloadMeetings()
}
