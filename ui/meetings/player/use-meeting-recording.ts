import { useEffect, useState } from 'react'
import { askUntilAnswered } from '../../base/cloud/ask-again'
import { sessionSignal } from '../../base/cloud/session-token'
import type { RecordingPlaybackEntry } from '../meeting-cache'
import { useMeetingDataStore } from '../meeting-data-store'
import type { MeetingListItem } from '../meeting-records'
import { meetingService } from '../meeting-service'
import type { MeetingRecording } from '../session-records'

/**
 * The recording of a meeting: at once when it is known from before, and looked up again each time the meeting is shown
 * or changes its state: another computer may be recording it. Null when there is none, undefined while nobody knows.
 */
export function useMeetingRecording(
  { id: meetingId, sessionStatus }: MeetingListItem,
  isLive: boolean,
): RecordingPlaybackEntry | null | undefined {
  const id = isLive ? '' : meetingId.trim()
  const known = useMeetingDataStore(state => state.recordingPlaybackBySessionId[id])
  const [without, setWithout] = useState('')
  useEffect(() => {
    if (!id) return undefined
    const shown = new AbortController()
    const wanted = AbortSignal.any([shown.signal, sessionSignal()])
    const remember = useMeetingDataStore.getState().setRecordingPlaybackCacheEntry
    askUntilAnswered(() => meetingService.queryMeetingAudioList(id, wanted), wanted)
      .then(
        list => remember(id, toPlaybackEntry(list[0])),
        // A recording that is known from before stays.
        (error: unknown) => console.warn('The recording could not be looked up', id, error),
      )
      .finally(() => {
        // The cloud may take its time to store what has just been recorded.
        if (!wanted.aborted && sessionStatus !== 'processing') setWithout(id)
      })
    return () => shown.abort()
  }, [id, sessionStatus])
  if (known?.recordingId) return known
  return without === id ? null : undefined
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
