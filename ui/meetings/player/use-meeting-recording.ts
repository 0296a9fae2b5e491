import { useEffect } from 'react'
import { sessionSignal } from '../../shell/cloud/session-token'
import type { RecordingPlaybackEntry } from '../meeting-cache'
import { useMeetingDataStore } from '../meeting-data-store'
import { meetingService } from '../meeting-service'
import type { MeetingRecording } from '../session-records'

/** The recording of a meeting: at once when it is known from before, and looked up again each time the meeting is shown. */
export function useMeetingRecording(meetingId: string, isLive: boolean): RecordingPlaybackEntry | null {
  const id = isLive ? '' : meetingId.trim()
  const known = useMeetingDataStore(state => state.recordingPlaybackBySessionId[id])
  useEffect(() => {
    if (!id) return
    const remember = useMeetingDataStore.getState().setRecordingPlaybackCacheEntry
    meetingService.queryMeetingAudioList(id, sessionSignal()).then(
      list => remember(id, toPlaybackEntry(list[0])),
      // What is known from before still holds.
      (error: unknown) => console.warn('The recording could not be looked up', id, error),
    )
  }, [id])
  return known?.recordingId ? known : null
}

function toPlaybackEntry(recording: MeetingRecording = {}): RecordingPlaybackEntry | null {
  const { id, format, sampleRate = 0, duration = null } = recording
  const recordingId = id?.trim()
  if (!recordingId) return null
  return {
    recordingId,
    format: format?.trim() || null,
    sampleRate: sampleRate > 0 ? sampleRate : null,
    listDurationSec: duration,
  }
}
