import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { useMeetingDataStore } from '../meeting-data-store'
import { toUnlistedMeeting } from '../meeting-records'
import { localTime } from './new-meeting-form'
import { orderTranscript, pickedSpokenLanguage } from './order-transcript'
import { exitAfter } from './window-close'

/** Opens a meeting that has just begun and adds it to the list. */
export async function listNewMeeting(live: LiveMeeting): Promise<void> {
  const { addRecording, reloadMeetings } = useMeetingDataStore.getState()
  // The cloud writes times to the minute.
  addRecording({ ...toUnlistedMeeting(live), date: localTime().slice(0, -3) })
  await reloadMeetings({ force: true })
}

/**
 * Keeps what was heard of a meeting in its record, and the language that was picked for it. Call this before the meeting
 * ends, which empties the live lists.
 */
export function keepHeardWords(meeting: LiveMeeting): void {
  const { sessionId } = meeting
  const { keepHeardLines, keepLanguage } = useMeetingDataStore.getState()
  const picked = pickedSpokenLanguage(meeting)
  if (picked) keepLanguage(sessionId, picked)
  useLiveMeetingStore.getState().flushLiveLinesNow()
  const heard = useLiveMeetingStore
    .getState()
    .liveTranscriptLines.map(({ id, speaker, text, time }) => ({ id, speaker, text, time }))
  keepHeardLines(sessionId, heard)
}

/** A meeting that has just ended stays where it is, and open if it was. */
export async function listEndedMeeting(meeting: LiveMeeting): Promise<void> {
  const { markMeetingEndedLocally, reloadMeetings } = useMeetingDataStore.getState()
  markMeetingEndedLocally(meeting.sessionId)
  const picked = pickedSpokenLanguage(meeting)
  if (picked) void exitAfter(orderTranscript(meeting.sessionId, picked))
  await reloadMeetings()
}
