import { useEffect } from 'react'
import { sessionSignal } from '../../shell/cloud/session-token'
import type { RecordingPlaybackEntry } from '../meeting-cache'
import { useMeetingDataStore } from '../meeting-data-store'
import { meetingService, type MeetingRecording } from '../meeting-service'

/** The recording of a meeting: at once when it is known from before, and looked up again each time the meeting is shown. */
export function useMeetingRecording(meetingId: string, isLive: boolean): RecordingPlaybackEntry | null {
  const id = isLive ? '' : meetingId.trim()
  const known = useMeetingDataStore(state => state.recordingPlaybackBySessionId[id])
  useEffect(() => {
    if (!id) return
    const remember = useMeetingDataStore.getState().setRecordingPlaybackCacheEntry
    meetingService.queryMeetingAudioList(id, sessionSignal()).then(
      list => remember(id, toPlaybackEntry(list?.[0])),
      // What is known from before still holds.
      (error: unknown) => console.warn('The recording could not be looked up', id, error),
    )
  }, [id])
  return known?.recordingId ? known : null
}

function toPlaybackEntry(recording: MeetingRecording | undefined): RecordingPlaybackEntry | null {
  const { id, format, sampleRate, duration } = recording ?? {}
  const recordingId = String(id ?? '').trim()
  if (!recordingId) return null
  return {
    recordingId,
    format: format?.trim() || null,
    sampleRate: sampleRate && sampleRate > 0 && sampleRate < Infinity ? sampleRate : null,
    listDurationSec: Number.isFinite(duration) ? (duration ?? null) : null,
  }
}
