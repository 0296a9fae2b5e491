import { logRendererError } from '../../base/host/renderer-log'
import { spokenWords } from '../live-lines'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { useMeetingDataStore } from '../meeting-data-store'
import { toUnlistedMeeting } from '../meeting-records'
import { localTime } from './new-meeting-form'

const findListed = (sessionId: string) =>
  useMeetingDataStore.getState().meetings.find(({ id }) => id === sessionId)

/** Selects a meeting that has just begun and adds it to the list. */
export async function listNewMeeting(live: LiveMeeting): Promise<void> {
  const { loadMeetingDetail, fetchMeetingPage } = useMeetingDataStore.getState()
  // The cloud writes times to the minute.
  const entry = { ...toUnlistedMeeting(live), date: localTime().slice(0, -3) }
  try {
    await Promise.all([loadMeetingDetail(entry), fetchMeetingPage(0, false, true, { force: true })])
    const listed = findListed(live.sessionId)
    if (listed) await loadMeetingDetail(listed, { silent: true })
  } catch (error) {
    logRendererError('[IpcMeetingSessionHost] 建会后刷新列表/详情失败', {
      err: error,
      createdSessionId: live.sessionId,
    })
  }
}

/** Keeps what was heard of a meeting in its record. Call this before the meeting ends, which empties the live lists. */
export function keepHeardWords(sessionId: string): void {
  useLiveMeetingStore.getState().flushLiveLinesNow()
  const { liveTranscriptLines, liveTranslationLines } = useLiveMeetingStore.getState()
  useMeetingDataStore
    .getState()
    .keepHeardLines(sessionId, spokenWords(liveTranscriptLines, liveTranslationLines))
}

/** A meeting that has just ended gets its place in the list; its page stays open if it was. */
export async function listEndedMeeting(sessionId: string): Promise<void> {
  const { activeMeeting, markMeetingEndedLocally, fetchMeetingPage, loadMeetingDetail } =
    useMeetingDataStore.getState()
  markMeetingEndedLocally(sessionId)
  await fetchMeetingPage(0, false, true)
  const listed = findListed(sessionId)
  if (listed && (!activeMeeting || activeMeeting.id === sessionId)) await loadMeetingDetail(listed)
}
